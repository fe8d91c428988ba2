/*
 * Checks that open windows keep up with the player's data. Both tests change the data through
 * commands, describe the visible nodes as lines of text, open the same place again and describe it
 * once more. Compare then notes each line that only one of the two descriptions has. The
 * differences of all places are collected in one list and asserted at the end, so a single run
 * shows every outdated place instead of only the first.
 */
using System.Text.RegularExpressions;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Changes the player's data while a window is open. The window must then look as if it had been opened afterwards.
/// </summary>
public sealed partial class OpenWindowTests : HomeWalk
{
    /// <summary>Windows that show what the player had when they opened.</summary>
    private static readonly string[] Fixed =
        [$"{ScreenType.AccountSelect}", $"{ScreenType.Leaders}", $"{ScreenType.PopupConfirmPurchase}", $"{ScreenType.PveSelection}"];

    [Fact]
    public void An_open_tab_follows_the_players_data()
    {
        IsWide = true;
        StartAtHome();
        RunCommands($"add_offer_by_id {Offers[0]}", $"add_offer_by_id {Offers[2]}");
        var faults = new List<string>();
        foreach (var tab in new[] { MainMenuTabs.Home, MainMenuTabs.Deck, MainMenuTabs.Bank })
        {
            // A tab is opened anew by going to another one and back, so the other one must differ
            // from the tab under test.
            var other = tab == MainMenuTabs.Home ? MainMenuTabs.Deck : MainMenuTabs.Home;
            Show(tab);
            // The tab's number selects the values, so each tab gets changes that differ from those
            // of the tab before. It must be at least 1, because GetCard counts from 1.
            foreach (var change in FindChanges((int)tab))
            {
                RunCommands(change);
                HearAll();
                WaitFor(tab.GetScreenType());
                // A description taken at once could catch a number or a bar on the way to its new
                // value.
                StepSeconds(2f);
                var shown = Look(tab.GetScreenType());
                Show(other);
                Show(tab);
                var again = Look(tab.GetScreenType());
                Compare($"{tab}, {change}", shown, again, faults);
            }
        }

        // The bars above and below the tabs never close, so compare everything with a new start.
        Show(MainMenuTabs.Home);
        // The parent of the home window's node is described, because it includes the bars as well
        // as the tab.
        var before = Look(Window.GetWindow(ScreenType.Home)!.Node.Parent!);
        EndGame();
        StartAtHome();
        Show(MainMenuTabs.Home);
        Compare("A new start", before, Look(Window.GetWindow(ScreenType.Home)!.Node.Parent!), faults);
        Assert.True(faults.Count == 0, string.Join('\n', faults));
        Assert.Empty(Errors);
    }

    [Fact]
    public void An_open_window_follows_the_players_data()
    {
        IsWide = true;
        StartRich();
        var (faults, seen) = (new List<string>(), new HashSet<ScreenType>());
        var card = User.AvailCards[0].CardId;
        foreach (var (name, open) in FindPlaces().Where(static place => !Fixed.Contains(place.Name)))
        {
            // Starts from low values, so that the commands after the opening really change
            // something, for example the money from 3 to 90000.
            RunCommands("set_money 1 3", "set_money 2 3", $"set_card {card} 1", "set_rating 900");
            Reopen(open);
            Reopen(open);
            // A place is known only by its name and how to open it, so the screen to describe is
            // read once it is on top.
            var screen = Project.AppContext.TopScreen.Value;
            seen.Add(screen);
            RunCommands("set_money 1 90000", "set_money 2 90000", $"set_card {card} 90", "set_rating 950");
            HearAll();
            StepSeconds(Rest);
            var shown = Look(screen);
            Reopen(open);
            Compare(name, shown, Look(screen), faults);
        }

        Assert.True(faults.Count == 0, string.Join('\n', faults));
        // Without this check, the test would also pass if hardly any window had opened. Places
        // that lead to the same screen count once.
        Assert.True(seen.Count > 40, $"Only {seen.Count} windows were compared");
        Assert.Empty(Errors);
    }

    private static List<string> Look(ScreenType screen) => Look(Window.GetWindow(screen)!.Node);

    private static void Compare(string place, List<string> shown, List<string> again, List<string> faults)
    {
        // Lacking returns the lines of its second argument that the first one lacks. If the open
        // window shows 3 and the reopened one 90000, the line with 3 is outdated and the one with
        // 90000 is missing.
        faults.AddRange(Lacking(again, shown).Select(line => $"{place}: outdated: {line}"));
        faults.AddRange(Lacking(shown, again).Select(line => $"{place}: missing: {line}"));
    }

    /// <summary>Returns commands that change what windows show. Each number from 1 gives other values.</summary>
    private string[] FindChanges(int number) =>
    [
        "set_money 2 90000", "set_money 2 3", "set_money 1 9000", "set_money 1 2", $"set_money 4 {number}", $"set_money 5 {number * 40}",
        $"set_money 7 {number * 30}", "add_tokens 300", $"set_card {GetCard(number)} 40", $"set_card {GetCard(number)} 1", $"set_card {GetCard(8 + number)} 3",
        $"set_rating {(number * 600) - 300}", $"set_exp {number * 5}", $"set_level {number + 1}",
    ];

    /// <summary>
    /// Sorting by ID makes a number mean the same card in each call. ElementAt throws if the deck
    /// has fewer cards than the number.
    /// </summary>
    private int GetCard(int number) => User.Storage.Cards.Values.Where(static card => card.ShowInDeck).OrderBy(static card => card.Id).ElementAt(number - 1).Id;

    private static IEnumerable<string> Lacking(List<string> lines, List<string> others)
    {
        var left = others.ToList();
        // Remove takes away one equal line at a time, so repeated lines count: if a text appears
        // once in one list and twice in the other, one is left over. The order of the lines
        // doesn't matter.
        lines.ForEach(line => left.Remove(line));
        return left;
    }

    private void Show(MainMenuTabs tab)
    {
        tab.Activate();
        WaitFor(tab.GetScreenType());
        StepSeconds(1f);
    }

    /// <summary>
    /// Matches digits directly before a single unit letter, so "2h 15m" becomes "#h #m", while a
    /// plain "300" stays. Otherwise, the time between two descriptions would look like a
    /// difference.
    /// </summary>
    [GeneratedRegex(@"\d+(?=[dhms]\b)")]
    private static partial Regex TimeLeft();

    /// <summary>
    /// Describes everything that is visible on a node and below it: texts, pictures, colours and the lengths of bars.
    /// Leaves out the numbers of countdowns.
    /// </summary>
    private static List<string> Look(Node node)
    {
        var (visuals, sliders) = (new List<Visual>(), new List<Slider>());
        node.GetAllInChildren(visuals);
        node.GetAllInChildren(sliders);
        // Disabled visuals are left out, since the player can't see them. Rounding hides tiny
        // deviations: shares of 0.501 and 0.502 both become 0.50.
        return
        [
            .. visuals.Where(static visual => visual.Enabled).Select(static visual => $"{visual.Node} " + visual switch
            {
                Label label => $"\"{TimeLeft().Replace(label.Text, "#")}\"",
                Image image => image.Sprite?.ToString() ?? "",
                _ => "",
            } + $" {visual.Color} {(visual as Graphic)?.Tint} {visual.FillPhase:F1}"),
            .. sliders.Select(static slider => $"{slider.Node} at {slider.Share:F2}"),
        ];
    }
}
