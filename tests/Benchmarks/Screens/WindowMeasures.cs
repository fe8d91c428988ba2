using Kesh.Client.DevTools;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Events;
using Kesh.Runtime;
using Kesh.Testing;
using Kesh.Ui.Tool;

namespace Kesh.Benchmarks.Screens;

/// <summary>
/// Measures how long it takes to open tabs and long windows of the real game, such as the whole league ladder or a
/// mailbox with a hundred letters.
/// </summary>
/// <remarks>
/// The first time counts most, because the window is then created and its code is compiled. Players have a build in
/// which most code is compiled already.
/// </remarks>
internal static class WindowMeasures
{
    private const int Letters = 100;
    private const int Frames = 30;
    private const double Wanted = 50.0;

    private static readonly ScreenType[] Windows = [ScreenType.Leagues, ScreenType.BattlePass, ScreenType.Quests, ScreenType.MailList];

    public static void Run()
    {
        using var game = new PaintedGame(Program.Window.Width, Program.Window.Height, "en", 1f / 60f);

        // This command gives the player all cards and a lot of money.
        DebugLogConsole.ExecuteCommand("user_import 3").Forget("#console# Another player");
        game.Game.Step(2f);
        game.Game.ComeHome();
        game.Game.Step(2f);
        foreach (var tab in new[] { MainMenuTabs.Deck, MainMenuTabs.Bank })
        {
            Report($"The tab {tab}", () => Open(game, () => tab.Activate(), static () => MainMenuTabs.Home.Activate()));
        }

        FillMailbox(game.User);
        foreach (var window in Windows)
        {
            Report($"{window}", () => Open(game, () => window.Open(), () => window.Close()));
        }
    }

    private static void Report(string name, Func<(double Opening, double LongestFrame)> open)
    {
        var first = open();
        var again = Enumerable.Range(0, 5).Select(_ => open()).MinBy(static times => times.Opening);
        Console.WriteLine(
            $"{name}: {first.Opening:F1} ms of processor time to open for the first time (under {Wanted:F0} wanted), then " +
            $"{first.LongestFrame:F1} ms in the longest frame; {again.Opening:F1} and {again.LongestFrame:F1} ms later on");
    }

    /// <summary>
    /// Returns the time to open the window with its first frame, and the longest of the following frames, in
    /// milliseconds.
    /// </summary>
    private static (double Opening, double LongestFrame) Open(PaintedGame game, Action open, Action close)
    {
        game.WaitForArt();
        var opening = Measure(() =>
        {
            open();
            game.Game.Step();
        });
        var longest = Enumerable.Range(0, Frames).Max(_ => Measure(() => game.Game.Step()));
        close();
        game.Game.Step(1f);
        return (opening, longest);
    }

    private static double Measure(Action action)
    {
        var start = CpuClock.Milliseconds;
        action();
        return CpuClock.Milliseconds - start;
    }

    private static void FillMailbox(UserInfo user)
    {
        var model = user.MailBox.Find(static letter => letter.BonusList.Count > 0)!;
        for (var i = 0; i < Letters; i++)
        {
            user.MailBox.Add(new MailInfo($"letter{i}", model.MailProtoId)
            {
                DateStart = model.DateStart, DateEnd = model.DateEnd, BonusList = model.BonusList,
            });
        }

        Streams.Raise(SyncEvent.UserMailUpdated);
    }
}
