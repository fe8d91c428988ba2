using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;

namespace Kesh.Client.Battle.View;

/// <content>
/// A broken heart on units of the player's side that may fall soon. It appears only in crowds, where players would
/// overlook the short bar.
/// </content>
public sealed partial class UnitView
{
    /// <summary>Share of its health below which a unit is in danger.</summary>
    private const float DangerHealth = 0.3f;

    /// <summary>Time in which the heart appears or disappears, in seconds.</summary>
    private const float DangerFadeSeconds = 0.2f;

    /// <summary>
    /// Added to the drawing order of a bar with a heart. It puts the bar above all units, and those of nearer units
    /// above those of others.
    /// </summary>
    private const int DangerOrder = 20000;

    /// <summary>Strength of the heartbeat over time, from 0 to 1.</summary>
    private static readonly Curve Heartbeat = Curve.Parse("0:0~out 0.09:1 0.32:0 0.5:0");

    private static readonly Rgba RimDanger = new(0xff, 0xd8, 0x4a);

    private float _danger;
    private float _heartbeat;
    private bool _hasWon;

    /// <summary>Shows or hides the heart, and lets it beat. Called in each displayed frame of a fight.</summary>
    /// <param name="confusion">How hard it is to follow single units, from 0 to 1. At 0, there is no heart.</param>
    public void ShowDanger(float confusion, float seconds)
    {
        var isInDanger = State == Presence.Standing && !IsOpponent && !IsDigging && !_hasWon && HpBar.Fraction is > 0f and < DangerHealth;
        var (wanted, step) = (isInDanger ? confusion : 0f, seconds / DangerFadeSeconds);
        if (_danger == 0f && wanted == 0f)
        {
            return;
        }

        _heartbeat = _danger == 0f ? 0f : (_heartbeat + seconds) % Heartbeat.Length;
        _danger += float.Clamp(wanted - _danger, -step, step);
        ShowHeart();
    }

    private void ResetDanger()
    {
        _hasWon = false;
        _danger = _heartbeat = 0f;
        ShowHeart();
    }

    private void ShowHeart()
    {
        var beat = Heartbeat.At(_heartbeat);
        (HpBar.Danger, HpBar.Heartbeat) = (_danger, beat);
        // Units on the player's side show their backs.
        Back.RimColor = Rgba.Lerp(RimOwn, RimDanger, _danger * float.Lerp(0.6f, 1f, beat));
        PlaceBarInOrder();
    }

    private void PlaceBarInOrder() =>
        (HpBar.Layer, HpBar.Order) = (SortingLayer.Units, ShownOrder + (_danger > 0f ? DangerOrder : AdditionalHPBarOrder));
}
