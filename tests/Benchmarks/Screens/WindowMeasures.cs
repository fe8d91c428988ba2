using Kesh.Client.DevTools;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Events;
using Kesh.Desktop.Ui;
using Kesh.Runtime;

namespace Kesh.Benchmarks.Screens;

/// <summary>
/// What it costs to open the long windows of the real game: the whole ladder, the pass, quests, a hundred letters. The first
/// time counts, with all that is built and compiled for it; a build with <c>CompileAhead</c> is what players have.
/// </summary>
internal static class WindowMeasures
{
    private const int Letters = 100;
    private const int Frames = 30;
    private const double Wanted = 50.0;

    private static readonly ScreenType[] Windows = [ScreenType.Leagues, ScreenType.BattlePass, ScreenType.Quests, ScreenType.MailList];

    public static void Run()
    {
        using var game = new PaintedGame(562, 1000, "en", 1f / 60f);

        // Another player: the one who has everything.
        DebugLogConsole.ExecuteCommand("user_import 3").Forget("#console# Another player");
        game.Game.Step(2f);
        game.Game.ComeHome();
        game.Game.Step(2f);
        FillMailbox(game.User);
        foreach (var window in Windows)
        {
            var first = Open(game, window);
            var again = Enumerable.Range(0, 5).Select(_ => Open(game, window)).MinBy(static times => times.Opening);
            Console.WriteLine(
                $"{window}: {first.Opening:F1} ms of processor time to open for the first time (under {Wanted:F0} wanted), then " +
                $"{first.LongestFrame:F1} ms in the longest frame; {again.Opening:F1} and {again.LongestFrame:F1} ms later on");
        }
    }

    /// <summary>The window with its first frame, and the longest of the frames in which it comes in.</summary>
    private static (double Opening, double LongestFrame) Open(PaintedGame game, ScreenType window)
    {
        game.WaitForArt();
        var opening = Measure(() =>
        {
            window.Open();
            game.Game.Step();
        });
        var longest = Enumerable.Range(0, Frames).Max(_ => Measure(() => game.Game.Step()));
        window.Close();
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
