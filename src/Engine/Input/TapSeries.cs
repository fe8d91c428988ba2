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
    /// Clickable node, or <see cref="TappedAsOne"/> node around it, that the last accepted tap has hit; null if there
    /// was neither. <see cref="_tappedPlace"/> is the position of that tap.
    /// </summary>
    private Node? _tapped;
    private Vector2 _tappedPlace;

    /// <summary>Time of the last accepted tap on something that can be clicked.</summary>
    private double _tappedTime = double.NegativeInfinity;
    private bool _isRenewed;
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
        var continues = Continues && IsNear(place, _lastPlace);
        (_lastPlace, _lastTime) = (place, Now);
        var (tapped, around) = (FindClicked(hit), hit?.GetInParents<ITappedThrough>());
        if (continues)
        {
            Watch(around);
        }
        else
        {
            _shown = around;
        }

        var isTappedThrough = around is { IsTappedThrough: true };
        if (continues && !IsStillThere(tapped) && !(isTappedThrough && HasBeenSeen(around!))
            && !(IsTappedAsOne(tapped) && PressTime - Math.Max(_tappedTime, _shownSince) >= Pause))
        {
            return false;
        }

        _tappedTime = tapped != null ? Now : _tappedTime;
        (_tapped, _tappedPlace, _isRenewed, _isTappedThrough) = (tapped, place, false, isTappedThrough);
        return true;
    }

    /// <summary>
    /// Called when a tap on a node now does something else, even if the node looks the same. For example, a popup may
    /// open again with another question.
    /// </summary>
    public void Renew(Node node)
    {
        _isRenewed |= _tapped?.IsUnder(node) == true;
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
        !_isRenewed && (tapped == _tapped || FindClicked(hits.Top(_tappedPlace)) is var left && (left == _tapped || (left == null && IsTappedAsOne(_tapped))));

    /// <summary>
    /// Whether the player has had time to see a node that players tap through. A player who has just tapped through
    /// another such node usually expects this one and needs no time.
    /// </summary>
    private bool HasBeenSeen(ITappedThrough node) => (_isTappedThrough && !node.MustBeSeen) || PressTime - _shownSince >= Pause;
}
