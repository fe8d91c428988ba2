using System.Numerics;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Demos;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// A player who places cards in a hurry, takes units back, presses too long, uses two fingers or hits the wrong key.
/// </summary>
/// <param name="battle">Returns the running battle. The player's actions may be repeated in another one.</param>
internal sealed class HastyPlacer(Func<Level> battle)
{
    // Actions of the player, as numbers below 100: taps of cards, cards dragged to cells, and units that return.
    private const int Taps = 40;
    private const int Cells = 60;
    private const int Returns = 85;

    /// <summary>Places of the cards in the hand at the beginning, in window pixels.</summary>
    private readonly List<Vector2> _places = Cards.ConvertAll(PlaceOf);

    /// <summary>Kind of the player's latest action, as a number below 100.</summary>
    private int _kind;
    private int _card;

    /// <summary>Whether the player may say that they are ready for the fight.</summary>
    public bool MayFight { get; init; } = true;

    public static List<Node> Cards => Hand.GetContainer(ContainerRole.Cards)!.Instances;

    public List<SquadUnit> Squad => Get<BattleManager>().Squad;

    private static ReferenceView Hand => Window.GetWindow(ScreenType.HudNew)!.GetInnerRef(InnerRefRole.Self)!;

    /// <summary>Chooses something that the player could do now, sometimes with two fingers at once.</summary>
    public QuickAction Choose(Random chance)
    {
        var action = ChooseOne(chance);
        return chance.Next(10) > 0 ? action : action with { Other = ChooseOne(chance) };
    }

    private QuickAction ChooseOne(Random chance)
    {
        // Players often do the same several times, or stay at the same card. Some change their mind, and drag the card
        // to which they have returned a unit.
        var hasReturned = _kind is >= Cells and < Returns;
        (_kind, _card) = chance.Next(5) switch
        {
            < 2 when hasReturned => (Taps, _card),
            < 2 => (_kind, _card),
            2 => (chance.Next(100), _card),
            _ => (chance.Next(100), chance.Next(_places.Count)),
        };
        var (held, number) = (chance.Next(1, 25), chance.Next(Math.Max(1, Squad.Count)));
        var pause = chance.Next(chance.Next(4) switch { 0 => 60, 1 => 2, _ => 20 });
        var at = new Coords(chance.Next(Get<SlotManager>().Rows), chance.Next(Get<SlotManager>().Cols));
        var card = (What: $"card {_card + 1}", Find: FindCard(_card));
        var unit = (What: $"unit {number + 1}", Find: FindUnit(number));
        (string What, Func<Vector2> Find) cell = ($"cell {at.Row}/{at.Col}", () => PlaceOf(at));
        return _kind switch
        {
            < 10 => QuickAction.Click($"long press of {card.What}", card.Find, chance.Next(20, 50), pause),
            < Taps => QuickAction.Click(card.What, card.Find, held / 2, pause),
            < Cells => Drag(card, cell),
            < Returns => Drag(unit, card),
            < 90 => Drag(unit, cell),
            < 94 => QuickAction.Click($"long press of {unit.What}", unit.Find, chance.Next(20, 50), pause),
            < 96 when MayFight => QuickAction.Strike(Key.Enter, pause),
            < 97 when MayFight => QuickAction.Click(
                "Fight!", static () => ScriptedHand.PlaceOf(Window.GetWindow(ScreenType.HudNew)!.GetButton(ButtonRole.Fight)!.Button.Node), held, pause),
            _ => QuickAction.Click(cell.What, cell.Find, held, pause),
        };

        QuickAction Drag((string What, Func<Vector2> Find) from, (string What, Func<Vector2> Find) to) =>
            new($"{from.What} to {to.What}", from.Find, to.Find, held + 1, pause);
    }

    /// <summary>Returns what is wrong with the hand, whose cards must have come to rest; otherwise null.</summary>
    public string? FindFaultInHand()
    {
        var wanted = Math.Min(Get<BattleContext>().Rules.BattleShopLimit, Get<PlayerManager>().Summons.Value);
        if (Cards.Count != wanted)
        {
            return $"the hand shows {Cards.Count} cards instead of {wanted}";
        }

        if (Cards.Find(card => !IsUsable(card)) is { } hidden)
        {
            return $"card {Cards.IndexOf(hidden) + 1} of {wanted} can't be seen or touched";
        }

        return Hand.GetInnerRef(InnerRefRole.MovableCard)!.GetImage(ImageRole.Avatar)!.Node.IsActive ? "a card hangs in the air" : null;
    }

    /// <summary>
    /// Places a card with a click. If the hand is empty, first takes a unit back. Returns the number of frames to run
    /// after each step.
    /// </summary>
    /// <param name="hand">Acts on the stage.</param>
    /// <param name="rest">Number of frames after which everything must have come to rest.</param>
    /// <param name="tell">Called at the end with what is wrong, or null.</param>
    public IEnumerable<int> PlaceNext(ScriptedHand hand, int rest, Action<string?> tell)
    {
        var summons = Get<PlayerManager>().Summons;
        if (summons.Value == 0)
        {
            var last = Squad.FindLastIndex(static unit => !unit.IsTeammateUnit);
            foreach (var frames in hand.Act(new QuickAction("the last unit to the hand", FindUnit(last), FindCard(0), Held: 40, rest)))
            {
                yield return frames;
            }

            if (summons.Value != 1)
            {
                tell("no unit can be taken back");
                yield break;
            }
        }

        if (Cards.Count == 0)
        {
            tell("the hand is empty");
            yield break;
        }

        var (left, placed) = (summons.Value, Squad.Count);
        foreach (var frames in hand.Act(QuickAction.Click("the next card", static () => PlaceOf(Cards[0]), held: 1, rest)))
        {
            yield return frames;
        }

        tell((summons.Value, Squad.Count) == (left - 1, placed + 1) ? FindFaultInHand() : "the next card can't be placed");
    }

    private T Get<T>()
        where T : notnull => battle().Get<T>();

    private static Node FindButton(Node card) => card.Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Node;

    private static Vector2 PlaceOf(Node card) => ScriptedHand.PlaceOf(FindButton(card));

    private Vector2 PlaceOf(Coords cell) => Get<Camera>().WorldToScreen(Get<BattlegroundView>().GetNormalViewPosition(cell.Row, cell.Col));

    private Func<Vector2> FindCard(int number) => () => _places[number];

    /// <summary>Returns a function that finds a unit, or an empty cell if there are fewer units.</summary>
    private Func<Vector2> FindUnit(int number) => () => PlaceOf(Squad.ElementAtOrDefault(number)?.Coords ?? new Coords(0, 0));

    /// <summary>Whether the player sees the card, and a click on its place would reach it.</summary>
    private bool IsUsable(Node card)
    {
        var button = FindButton(card);
        for (var node = button; node != null; node = node.Parent)
        {
            if (node.Get<AlphaGroup>() is { Alpha: < 1f })
            {
                return false;
            }
        }

        return AlphaGroup.AreInteractable(button) && button.Stage!.Pointers.Top(ScriptedHand.PlaceOf(button))?.IsUnder(button) == true;
    }
}
