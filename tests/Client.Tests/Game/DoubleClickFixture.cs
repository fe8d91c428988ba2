using System.Numerics;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Demos;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Double-clicks buttons. The second click must not press something new, because the player can't have read it yet.
/// Hands of cards and windows that players tap through quickly are exceptions.
/// </summary>
public abstract class DoubleClickFixture : GameFixture
{
    /// <summary>
    /// Time to wait after each double click, in seconds. It is longer than the time for which the game usually ignores
    /// clicks on something new.
    /// </summary>
    protected const float Rest = 0.6f;

    private const float TypicalPause = 0.22f;

    private readonly SortedSet<string> _ways = [];
    private readonly List<string> _unheard = [];
    private readonly HashSet<ScreenType> _windows = [];
    private readonly HashSet<(string Place, string Button)> _tried = [];
    private int _clicks;

    /// <summary>Times between the two clicks, in seconds. Normal test runs try only the typical time.</summary>
    public static IEnumerable<TheoryDataRow<float>> Pauses =>
        ((float[])[0.1f, 0.16f, TypicalPause, 0.3f, 0.4f, 0.44f]).Select(static pause => new TheoryDataRow<float>(pause) { Explicit = pause != TypicalPause });

    protected override int FramesPerSecond => 20;

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>
    /// Fails if a second click has pressed something that it must not, if a first click has missed its button, or if
    /// too few clicks or windows were tried.
    /// </summary>
    protected void Judge(int leastClicks, int leastWindows)
    {
        var found = $"{_clicks} double clicks in {_windows.Count} windows; the second click pressed something else in {_ways.Count} ways";
        Console.Error.WriteLine(found);
        Assert.True(_ways.Count == 0, $"{found}:\n{string.Join('\n', _ways)}");
        Assert.True(_unheard.Count == 0, $"Not even the first click was heard by:\n{string.Join('\n', _unheard)}");
        Assert.True(_clicks >= leastClicks && _windows.Count >= leastWindows, found);
    }

    /// <summary>Returns whether the button hasn't been tried yet, and notes that it is tried now.</summary>
    protected bool IsNew(string place, string button) => _tried.Add((place, button));

    /// <summary>
    /// Double-clicks a button. Returns whether the next button can be tried at once: the same windows are open, and the
    /// player still has as much gold and gems.
    /// </summary>
    protected bool Try(string name, Node button, float pause)
    {
        var (before, place, opening) = (Describe(), ScriptedHand.PlaceOf(button), GetOpening(button));
        _clicks++;
        _windows.Add(button.GetInParents<Window>()!.ScreenType);

        // An emoji disappears as soon as it is pressed, so no click follows.
        if (!Click(place, button) && button.IsActive)
        {
            _unheard.Add(name);
        }

        StepSeconds(pause - (2 * FrameSeconds));
        if (FindClicked(place) is { } second)
        {
            var isSame = (second == button || IsInSameHand(second, button)) && GetOpening(second) == opening;
            isSame |= IsTappedThrough(second) && IsTappedThrough(button);
            var what = $"{name} -> {NameOf(second)}";
            if (Click(place, second) && !isSame)
            {
                _ways.Add(what);
            }
        }

        StepSeconds(Rest);
        return Describe() == before;
    }

    /// <summary>Clicks on a place. Returns whether this has pressed the button.</summary>
    private bool Click(Vector2 place, Node button)
    {
        var spy = new Spy();
        var (control, isPressed) = (button.Get<Button>(), false);

        // A card flies to the field as soon as the pointer is released. From then on its button is disabled, so no
        // click follows.
        var card = button.FindUpwards<TappedAsOne>() != null ? button.Get<PointerEvents>() : null;
        card?.Up += NoteRelease;
        if (control != null)
        {
            control.Clicked += Note;
        }
        else
        {
            button.Add(spy);
        }

        var click = new ScriptedHand(Stage).Click(place);
        Until(() => click.IsCompleted, "a click");
        card?.Up -= NoteRelease;
        if (control != null)
        {
            control.Clicked -= Note;
        }
        else if (!button.IsDestroyed)
        {
            button.Remove(spy);
        }

        return isPressed || spy.IsClicked;

        void Note() => isPressed = true;

        void NoteRelease(PointerEvent pointer) => Note();
    }

    private string Describe() =>
        $"{string.Join(' ', UIController.GetOpenedScreens() ?? [])} {Project.AppContext.AppPhase.Value} {Stage.Pointers.IsLocked} "
        + $"{User.Gems.Value} {User.Gold.Value}";

    /// <summary>
    /// Returns an object that identifies this opening of the window. When a window opens again, it may ask something
    /// else, so its buttons count as different ones.
    /// </summary>
    private static object? GetOpening(Node node) => node.GetInParents<Window>()?.WhileOpened;

    /// <summary>
    /// Whether both nodes are cards of the same hand. There, a double click may press two cards, because the second
    /// click is meant for the next card.
    /// </summary>
    private static bool IsInSameHand(Node a, Node b) => a.FindUpwards<TappedAsOne>() is { } hand && b.IsUnder(hand);

    /// <summary>
    /// Whether the node is in a window that players tap through quickly. From one such window to the next, the second
    /// click may press something new.
    /// </summary>
    private static bool IsTappedThrough(Node node) => node.GetInParents<Window>() is { IsTappedThrough: true };

    private Node? FindClicked(Vector2 place) => Stage.Pointers.Top(place)?.FindUpwards<IClicked>();

    /// <summary>Returns all buttons that a player can press now, or only the one with the wanted name.</summary>
    protected List<(string Name, Node Node)> FindButtons(string? wanted = null)
    {
        var (all, found, names) = (new List<IClicked>(), new List<(string, Node)>(), new Dictionary<string, int>());
        Stage.Root.GetAllInChildren(all);
        foreach (var node in all.Select(static clicked => ((Component)clicked).Node).Distinct())
        {
            var name = NameOf(node);
            var number = names[name] = names.GetValueOrDefault(name) + 1;
            name = $"{name} {number}";
            if ((wanted ?? name) == name && CanPress(node))
            {
                found.Add((name, node));
            }
        }

        return found;
    }

    /// <summary>Whether the button is usable and nothing covers its middle.</summary>
    protected bool CanPress(Node button) =>
        button.Get<Control>() is not { IsUsable: false } && FindClicked(ScriptedHand.PlaceOf(button)) == button;

    private static string NameOf(Node node)
    {
        var name = node.Name;
        for (var parent = node.Parent; parent != null && parent.Get<Window>() == null; parent = parent.Parent)
        {
            name = $"{parent.Name}/{name}";
        }

        return $"{node.GetInParents<Window>()?.ScreenType}/{name}";
    }

    private sealed class Spy : Component, IClicked
    {
        public bool IsClicked { get; private set; }

        void IClicked.Clicked(in PointerEvent pointer) => IsClicked = true;
    }
}
