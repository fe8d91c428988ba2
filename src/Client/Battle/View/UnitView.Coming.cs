using System.Numerics;
using Kesh.Client.Foundation.Pools;
using Kesh.Engine.Clips;

namespace Kesh.Client.Battle.View;

/// <summary>
/// How the unit comes to its place: it pops up, hangs at a finger, slides to another cell, and shrinks where it is only a
/// card.
/// </summary>
public sealed partial class UnitView
{
    /// <summary>Over all that stand.</summary>
    private const int HeldOrder = 5020;

    private const float ResizeSeconds = 0.25f;

    private static readonly Curve AppearCurve = Curve.Parse("0:0 0.1:1.065 0.26666667:1");

    private bool _standsFree;
    private Vector2 _slideFrom;
    private float _slid;
    private float _slideLength;
    private float _size;
    private float _sizeTo;
    private float _appeared;
    private string _appearFx = "";

    /// <summary>It hangs at the player's finger.</summary>
    public bool IsHeld { get; set; }

    private float AppearedSize => _appeared >= AppearCurve.Length ? 1f : AppearCurve.At(MathF.Max(_appeared, 0f));

    /// <summary>Stands at a point of the picture, outside of fights.</summary>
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

    /// <summary>Grows to its full size, or shrinks to nothing.</summary>
    /// <param name="atOnce">Without a way to it.</param>
    public void SetShown(bool isShown, bool atOnce = false)
    {
        _sizeTo = isShown ? 1f : 0f;
        _size = atOnce ? _sizeTo : _size;
    }

    /// <summary>Can't be seen until it appears.</summary>
    public void Conceal()
    {
        _appeared = float.NegativeInfinity;
        Node.LocalScale = Vector2.Zero;
    }

    /// <param name="delay">Seconds until it pops up.</param>
    /// <param name="fx">What shines then; may be none.</param>
    public void Appear(float delay, string fx)
    {
        Conceal();
        (_appeared, _appearFx) = (-delay, fx);
    }

    private void ResetComing()
    {
        _standsFree = IsHeld = false;
        _size = _sizeTo = 1f;
        _appeared = float.PositiveInfinity;
        _slid = _slideLength = 0f;
    }

    private void AdvanceComing(float seconds)
    {
        if (_appeared < AppearCurve.Length)
        {
            var wasWaiting = _appeared < 0f;
            _appeared += seconds;
            if (wasWaiting && _appeared >= 0f)
            {
                ShowAppearFx();
            }
        }

        if (_size != _sizeTo)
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

    private void ShowAppearFx()
    {
        if (_services.Templates.Fx(_appearFx) is { } template)
        {
            var fx = _services.Pool.GetFxObserver(template).Node;
            fx.LocalPosition = Home;
            fx.LocalScale = MaxScale * _services.Battleground.GetDepthScale(Home.Y);
        }
    }
}
