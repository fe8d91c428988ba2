using System.Numerics;
using Kesh.Engine.Tweens;

namespace Kesh.Client.Battle.View;

/// <content>
/// The place of the health bar: above opponents' units, and at the feet of those on the player's side, so that it
/// doesn't hide the opponents' faces.
/// </content>
public sealed partial class UnitView
{
    /// <summary>Time in which the bar glides to its other place when a unit changes sides, in seconds.</summary>
    private const float BarGlideSeconds = 0.25f;

    private Vector2 _barFrom;
    private Vector2 _barTo;

    /// <summary>Time that is left until the bar is at its place, in seconds.</summary>
    private float _barGlide;

    /// <summary>Whether the player has seen the bar of this unit, so that it must glide now.</summary>
    private bool _isBarSeen;

    private void ResetBar()
    {
        _isBarSeen = false;
        PlaceBar();
    }

    private void PlaceBar()
    {
        Height = FindHeight();
        var place = new Vector2(0f, Front.Node.ActiveSelf ? Height + 0.15f : -0.18f);
        if (!_isBarSeen)
        {
            HpBar.Node.LocalPosition = _barTo = place;
            _barGlide = 0f;
        }
        else if (place != _barTo)
        {
            (_barFrom, _barTo, _barGlide) = (HpBar.Node.LocalPosition, place, BarGlideSeconds);
        }

        // The label is on the unit's own ring. Above the head, it would cover the unit behind.
        BuffCountLabel.Node.LocalPosition = new Vector2(-0.5f, 0.08f);
    }

    private void AdvanceBar(float seconds)
    {
        _isBarSeen = true;
        if (_barGlide > 0f)
        {
            _barGlide = MathF.Max(0f, _barGlide - seconds);
            HpBar.Node.LocalPosition = Vector2.Lerp(_barTo, _barFrom, Ease.InOutQuad.At(_barGlide / BarGlideSeconds));
        }
    }

    /// <summary>
    /// Returns the top of the highest part that crosses the middle of the drawing. A weapon raised at the side doesn't
    /// count.
    /// </summary>
    private float FindHeight()
    {
        var height = 0f;
        foreach (var figure in Front.Data!.Figures)
        {
            foreach (var sprite in figure.Sprites)
            {
                if (sprite != null && sprite.PieceMin.X < sprite.Size.X / 2f && sprite.PieceMax.X > sprite.Size.X / 2f)
                {
                    height = MathF.Max(height, Vector2.Transform(new(0f, sprite.Size.Y - sprite.PieceMax.Y), figure.ToWorld).Y);
                }
            }
        }

        return height;
    }
}
