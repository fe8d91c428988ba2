using System.Numerics;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Input;

/// <summary>
/// Ignores taps on something that the player can't have seen yet. Quick taps in one place are meant for the node that
/// the first of them hit. If another node appears there, taps are usually ignored until the player pauses.
/// </summary>
internal sealed class TapSeries(Stage stage, HitTester hits)
{
    /// <summary>Maximum distance between two taps of a series, in points.</summary>
    private const float TapDistance = 45f;

    /// <summary>Usual time without taps after which the next tap is accepted, whatever it hits, in seconds.</summary>
    private const double Pause = 0.5;

    /// <summary>
    /// Like <see cref="Pause"/>, but after a tap on a node that players tap through; see <see cref="ITappedThrough"/>.
    /// It is longer, because players who tap fast may not notice at once that something else has appeared.
    /// </summary>
    private const double PauseAfterTappedThrough = 1;

    private Vector2 _lastPlace;
    private double _lastTime = double.NegativeInfinity;

    /// <summary>
    /// What the taps are meant for: the clickable node, or <see cref="TappedAsOne"/> node around it, that the last
    /// accepted tap has hit, and the position of that tap. The node is null if there was neither. The whole value is
    /// null if a tap on the node now does something else.
    /// </summary>
    private (Node? Node, Vector2 Place)? _target;

    /// <summary>Time of the last accepted tap on something that can be clicked.</summary>
    private double _tappedTime = double.NegativeInfinity;

    /// <summary>Whether the last accepted tap has hit a node that players tap through.</summary>
    private bool _isTappedThrough;

    /// <summary>The window, or other node that may be tapped through, that is on top where the last tap was.</summary>
    private ITappedThrough? _shown;

    /// <summary>Time at which such a node was last opened or uncovered.</summary>
    private double _shownSince = double.NegativeInfinity;

    private double Now => stage.Loop.Clock.RealTime;

    /// <summary>
    /// Earliest time at which the presses of this frame can have been. If the previous frame took long, the player
    /// hasn't seen yet what it has changed.
    /// </summary>
    private double PressTime => Now - stage.Loop.Clock.RealDelta;

    /// <summary>Whether a tap in this frame, at the place of the last one, belongs to the same series.</summary>
    private bool Continues => PressTime - _lastTime < (_isTappedThrough ? PauseAfterTappedThrough : Pause);

    /// <summary>
    /// Returns whether a press may become a click. A rejected press is a tap, too, and prolongs the series.
    /// </summary>
    /// <param name="place">Position of the press.</param>
    /// <param name="hit">The topmost node at that position, even if it is locked.</param>
    public bool IsAccepted(Vector2 place, Node? hit)
    {
        var isFirst = !Continues || !IsNear(place, _lastPlace);
        (_lastPlace, _lastTime) = (place, Now);
        var (tapped, around) = (FindClicked(hit), hit?.GetInParents<ITappedThrough>());
        _shown = isFirst ? around : _shown;
        Watch(around);

        var (isTappedThrough, hasBeenSeen) = (around is { IsTappedThrough: true }, PressTime - _shownSince >= Pause);

        // Players who tap through one node after the other expect the next one. A hand of cards may be in the same
        // window as the button that was tapped, so it also needs a pause after that tap.
        var isAccepted = isFirst
            || IsStillThere(tapped)
            || (isTappedThrough && hasBeenSeen)
            || (isTappedThrough && _isTappedThrough && !around!.MustBeSeen)
            || (IsTappedAsOne(tapped) && hasBeenSeen && PressTime - _tappedTime >= Pause);
        if (isAccepted)
        {
            _tappedTime = tapped != null ? Now : _tappedTime;
            (_target, _isTappedThrough) = ((tapped, place), isTappedThrough);
        }

        return isAccepted;
    }

    /// <summary>
    /// Called when a tap on a node now does something else, even if the node looks the same. For example, a popup may
    /// open again with another question.
    /// </summary>
    public void Renew(Node node)
    {
        if (_target?.Node?.IsUnder(node) == true)
        {
            _target = null;
        }

        if (node.Get<ITappedThrough>() is { IsTappedThrough: true })
        {
            _shownSince = Now;
        }
    }

    /// <summary>Notices what appears where the player taps. Call this once per frame.</summary>
    public void Step()
    {
        if (Continues)
        {
            Watch(hits.Top(_lastPlace)?.GetInParents<ITappedThrough>());
        }
    }

    /// <summary>Ends the series, so that the next tap is accepted.</summary>
    public void End() => _lastTime = double.NegativeInfinity;

    private void Watch(ITappedThrough? shown)
    {
        if (shown != null && shown != _shown)
        {
            (_shown, _shownSince) = (shown, Now);
        }
    }

    private static Node? FindClicked(Node? hit) => hit?.FindUpwards<TappedAsOne>() ?? hit?.FindUpwards<IClicked>();

    private static bool IsTappedAsOne(Node? tapped) => tapped?.Get<TappedAsOne>() != null;

    private bool IsNear(Vector2 a, Vector2 b) => (a - b).Length() <= TapDistance * stage.PixelsPerPoint;

    /// <summary>
    /// Whether the button that was tapped last is still there and does the same. The buttons of a
    /// <see cref="TappedAsOne"/> node may move, so for them it is enough that no button from outside that node has
    /// taken the place.
    /// </summary>
    private bool IsStillThere(Node? tapped) =>
        _target is var (target, place)
        && (target == tapped || FindClicked(hits.Top(place)) is var left && (target == left || (left == null && IsTappedAsOne(target))));
}
