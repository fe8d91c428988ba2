using System.Numerics;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Input;

/// <summary>
/// Taps that continue in one place mean what the first of them hit. If that has gone and something else is there now, the player hasn't
/// read it yet, and taps do nothing until there is a pause.
/// </summary>
internal sealed class TapSeries(Stage stage, HitTester hits)
{
    /// <summary>How far a tapping finger wanders, in points.</summary>
    private const float TapDistance = 45f;

    /// <summary>Pause after which a tap means what is there by then, in seconds.</summary>
    private const double Pause = 0.5;

    /// <summary>Pause after something that is <see cref="ITappedThrough">tapped through</see>, in seconds. It is longer because players tap fast there.</summary>
    private const double PauseAfterTappedThrough = 1;

    private Vector2 _lastPlace;
    private double _lastTime = double.NegativeInfinity;

    /// <summary>What the last meant tap hit, null if there was nothing to click, and where.</summary>
    private Node? _tapped;
    private Vector2 _tappedPlace;

    /// <summary>When a tap hit something and was meant last.</summary>
    private double _tappedTime = double.NegativeInfinity;
    private bool _isRenewed;
    private bool _isTappedThrough;

    /// <summary>When something that is tapped through opened last.</summary>
    private double _tappedThroughSince = double.NegativeInfinity;

    private double Now => stage.Loop.Clock.RealTime;

    /// <summary>Whether a press may click. It counts as a tap of the series either way.</summary>
    /// <param name="place">Where the pointer went down.</param>
    /// <param name="hit">The topmost picture there, whether it can be used or not.</param>
    public bool IsMeant(Vector2 place, Node? hit)
    {
        var pause = Now - _lastTime;
        var continues = pause < (_isTappedThrough ? PauseAfterTappedThrough : Pause) && IsNear(place, _lastPlace);
        (_lastPlace, _lastTime) = (place, Now);
        var (tapped, isTappedThrough) = (FindClicked(hit), hit?.GetInParents<ITappedThrough>() is { IsTappedThrough: true });
        if (continues && !IsStillThere(tapped) && !(isTappedThrough && HasBeenSeen()) && !(IsTappedAsOne(tapped) && Now - _tappedTime >= Pause))
        {
            return false;
        }

        _tappedTime = tapped != null ? Now : _tappedTime;
        (_tapped, _tappedPlace, _isRenewed, _isTappedThrough) = (tapped, place, false, isTappedThrough);
        return true;
    }

    /// <summary>The node means something else from now on, although it may look the same.</summary>
    public void Renew(Node node)
    {
        _isRenewed |= _tapped?.IsUnder(node) == true;
        if (node.Get<ITappedThrough>() is { IsTappedThrough: true })
        {
            _tappedThroughSince = Now;
        }
    }

    /// <summary>The next tap means what it hits.</summary>
    public void End() => _lastTime = double.NegativeInfinity;

    private static Node? FindClicked(Node? hit) => hit?.FindUpwards<TappedAsOne>() ?? hit?.FindUpwards<IClicked>();

    private static bool IsTappedAsOne(Node? tapped) => tapped?.Get<TappedAsOne>() != null;

    private bool IsNear(Vector2 a, Vector2 b) => (a - b).Length() <= TapDistance * stage.PixelsPerPoint;

    /// <summary>Whether the last tapped button is still in its place. A tap on its neighbour counts then, too, even if a card has left a gap.</summary>
    private bool IsStillThere(Node? tapped) =>
        !_isRenewed && (tapped == _tapped || FindClicked(hits.Top(_tappedPlace)) is var left && (left == _tapped || (left == null && IsTappedAsOne(_tapped))));

    /// <summary>Whether the player has had time to see what is tapped through. After the first of several such windows they expect the next.</summary>
    private bool HasBeenSeen() => _isTappedThrough || Now - _tappedThroughSince >= Pause;
}
