/*
 * Registers console commands that show a list and act on the chosen row. Select is the shared
 * path: it turns entries into row texts and translates the row index that CommonSelectorWindow
 * reports back into an entry. Offers, items and screens then run another console command by its
 * text, so renaming add_offer_by_id, add_item or open breaks them. Modifiers go straight into the
 * user's adventure mode, and presets have a window of their own.
 */
using Kesh.Client.DevTools.Selectors;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Adventure;
using Kesh.Content;
using Kesh.Content.Economy;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that let the developer choose something from a list instead of typing its id or name.</summary>
internal static class SelectorCommands
{
    private static Storage Storage => ConsoleCommands.Get<Storage>();

    public static void Register()
    {
        ConsoleCommands.Add("offers", "show offers selector", SelectOffer, ConsoleCategory.Common, ConsoleSection.Profile);
        ConsoleCommands.Add("items", "show items selector", SelectItem, ConsoleCategory.Common, ConsoleSection.Profile);
        ConsoleCommands.Add(
            "presets", "select user preser", static () => ScreenType.PresetSelector.Open(), ConsoleCategory.Common, ConsoleSection.Profile);
        ConsoleCommands.Add("modifiers", "show modifiers", SelectModifier, ConsoleCategory.Fight, ConsoleSection.Battle);
        ConsoleCommands.Add("open_screen", "open screen from list", SelectScreen, ConsoleCategory.Screens, ConsoleSection.Screen);
    }

    /// <param name="name">Returns the text of an entry's row.</param>
    /// <param name="choose">Called with the entry that was chosen.</param>
    /// <param name="show">Changes the look of a row when it becomes visible.</param>
    private static void Select<T>(
        string title, IEnumerable<T> things, Func<T, string> name, Action<T> choose, Action<T, ReferenceView>? show = null)
    {
        // Copied once, because the callbacks run later and find entries by index. The texts and
        // the entries must keep the same order: choosing index 2 calls choose with list[2].
        var list = things.ToList();
        ScreenType.CommonSelector.Open(new CommonSelectorWindow.Context
        {
            Title = title,
            Items = list.ConvertAll(thing => name(thing)),
            OnItemSelect = index => choose(list[index]),
            OnItemUpdate = (index, row) => show?.Invoke(list[index], row),
        });
    }

    private static void SelectOffer()
    {
        // One checker serves all rows of this list. Conditions are evaluated whenever a row is
        // updated and affect only its state; the choose callback doesn't look at them.
        var checker = new RestrictionChecker(ConsoleCommands.Get<UserInfo>());
        Select(
            "Select offer", Storage.Offers.Values, static offer => $"ID {offer.Id}: {offer.Title}",
            static offer => DebugLogConsole.Run($"add_offer_by_id {offer.Id}"),
            (offer, row) => row.SetState(checker.IsSatisfied(offer.Conditions.Data) ? StateRole.Active : StateRole.Inactive));
    }

    /// <summary>
    /// Adds one piece of the chosen item: for id 7 it runs "add_item 7 1", just as if it had been
    /// typed.
    /// </summary>
    private static void SelectItem() => Select(
        "Select item", Storage.Items.Values, static item => $"ID {item.Id}: {item.Title}", static item => DebugLogConsole.Run($"add_item {item.Id} 1"),
        static (item, row) => ShowIcon(row, item.Icon));

    /// <summary>Lets the developer choose a modifier for the running adventure.</summary>
    private static void SelectModifier()
    {
        SwitchCommands.RefuseAgainstPlayers();
        // The modifier is inserted at its lowest rank, whatever the order of Ranks: with 3, 1 and
        // 2 it gets 1. It needs at least one rank.
        Select(
            "Select modifier", Storage.AdventureModifiers.Values, static modifier => $"ID {modifier.Id}: {modifier.Title}",
            static modifier => ConsoleCommands.Get<UserInfo>().AdventureMode.InsertModifier(
                new ModifierData(modifier, modifier.Ranks.Min(static entry => entry.Rank))),
            static (modifier, row) => ShowIcon(row, modifier.Icon));
    }

    private static void ShowIcon(ReferenceView row, string icon)
    {
        row.SetState(StateRole.ShowImage);
        row.SetImage(ImageRole.Icon, icon);
    }

    /// <summary>
    /// Ordinal order doesn't depend on the device's language. The row's text is also the argument
    /// of the open command, so it must stay a name of ScreenType; open then checks whether the
    /// scene has that screen.
    /// </summary>
    private static void SelectScreen() => Select(
        "Select screen", UIController.GetScreens().Select(static screen => $"{screen}").Order(StringComparer.Ordinal), static name => name,
        static name => DebugLogConsole.Run($"open {name}"));
}
