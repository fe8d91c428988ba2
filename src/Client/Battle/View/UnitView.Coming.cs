using System.Numerics;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;

namespace Kesh.Client.Battle.View;

/// <content>Appearing, being dragged, sliding to another cell, growing and shrinking.</content>
public sealed partial class UnitView
{
    /// <summary>Drawing order of a held unit. It is above all units on the field.</summary>
    private const int HeldOrder = 5020;

    private const float ResizeSeconds = 0.25f;

    /// <summary>Size at which a unit starts to grow; 1 is its full size.</summary>
    private const float SmallSize = 0.1f;

    private static readonly Curve AppearCurve = Curve.Parse("0:0 0.1:1.065 0.26666667:1");

    private bool _standsFree;
    private Vector2 _slideFrom;
    private float _slid;
    private float _slideLength;
    private float _size;
    private float _sizeTo;

    /// <summary>Time for which the unit stays invisible before it grows, in seconds.</summary>
    private float _growsAfter;

    private float _appeared;
    private string _appearFx = "";
    private bool _falls;

    /// <summary>Whether the player is holding the unit.</summary>
    public bool IsHeld { get; set; }

    private float AppearedSize => _appeared >= AppearCurve.Length ? 1f : AppearCurve.At(MathF.Max(_appeared, 0f));

    /// <summary>Puts the unit at a point in the world. Used outside fights.</summary>
    public void PutAt(Vector2 at)
    {
        _standsFree = true;
        (Home, _slid, _slideLength) = (at, 0f, 0f);
        ShowFree(at);
    }

    public void SlideTo(Vector2 at, float seconds)
    {
        (_slideFrom, _slid, _slideLength, Home) = (Node.LocalPosition, 0f, seconds, at);
        _standsFree = true;
    }

    /// <summary>Lets the unit grow to its full size or shrink to nothing.</summary>
    /// <param name="atOnce">Whether the size changes without an animation.</param>
    public void SetShown(bool isShown, bool atOnce = false)
    {
        _sizeTo = isShown ? 1f : 0f;
        _size = atOnce ? _sizeTo : _size;
        StopWaiting();
    }

    /// <summary>Lets a unit that has just been put on the field grow to its full size.</summary>
    /// <param name="delay">
    /// Time for which the unit is still invisible, in seconds. The player can already touch it. If they move it, it
    /// appears at once.
    /// </param>
    public void Grow(float delay)
    {
        (_size, _sizeTo, _growsAfter) = (SmallSize, 1f, delay);
        ShowFree(Home);
        Node.MarkChanged();
    }

    /// <summary>Hides the unit until <see cref="Appear"/> is called.</summary>
    public void Conceal()
    {
        _appeared = float.NegativeInfinity;
        Node.LocalScale = Vector2.Zero;
    }

    /// <param name="delay">Time until the unit appears, in seconds.</param>
    /// <param name="fx">Path of the effect that is shown on the ground when the unit appears.</param>
    /// <param name="falls">Whether the unit falls onto the field. Otherwise, it grows out of the ground.</param>
    public void Appear(float delay, string fx, bool falls = true)
    {
        Conceal();
        (_appeared, _appearFx, _falls) = (-delay, fx, falls);
    }

    private void ResetComing()
    {
        _standsFree = IsHeld = false;
        _size = _sizeTo = 1f;
        _appeared = float.PositiveInfinity;
        _slid = _slideLength = _growsAfter = 0f;
    }

    private void AdvanceComing(float seconds)
    {
        if (_appeared < AppearCurve.Length)
        {
            _appeared += seconds;
            if (_appeared >= 0f && _appearFx != "")
            {
                ShowAppearFx();
                _appearFx = "";
                if (_falls)
                {
                    _motion.Fall();
                    _flight = new Flight(_services.Shows.Arrival, HasBegun: true);
                }
            }
        }

        if (_growsAfter > 0f)
        {
            _growsAfter -= seconds;
            if (_growsAfter <= 0f || IsHeld)
            {
                StopWaiting();
            }
        }
        else if (_size != _sizeTo)
        {
            var step = seconds / ResizeSeconds;
            _size = _sizeTo > _size ? MathF.Min(_sizeTo, _size + step) : MathF.Max(_sizeTo, _size - step);
        }

        if (_standsFree)
        {
            _slid += seconds;
            var left = _slid < _slideLength ? 1f - (_slid / _slideLength) : 0f;
            ShowFree(Vector2.Lerp(Home, _slideFrom, left * left));
        }
    }

    private void ShowFree(Vector2 at)
    {
        _depthScale = _services.Battleground.GetDepthScale(at.Y);
        Node.LocalPosition = at;
        Node.LocalScale = MaxScale * (_depthScale * _size * AppearedSize);
        SetSortingOrder(IsHeld ? HeldOrder : OrderAt(at));
    }

    private void StopWaiting()
    {
        _growsAfter = 0f;
        Node.MarkChanged();
    }

    /// <summary>Shows the effect on the ground, so that it doesn't hide the figure.</summary>
    private void ShowAppearFx()
    {
        if (_services.Templates.Fx(_appearFx) is { } template)
        {
            _services.ShowFx(template, Node.LocalPosition, MaxScale.X, SortingLayer.CellsSelf, BattleTemplates.GroundFxOrder);
        }
    }
}
