/*
 * Plays duels of the game without a window, one after another, and gathers the cost of single
 * frames until enough crowded fight frames are at hand. Run starts a duel whenever the game is at
 * home, lets Step advance and measure one frame, and then sorts that frame by battle phase into
 * the fight list or the preparation list. FillFields must come before the first duel, because it
 * changes the loaded content. Step leaves the batches of its frame in a shared field, from which
 * Run collects the texture pages before the next step. Tell and Compare print the results at the
 * end.
 */
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Desktop;
using Kesh.Engine.Drawing;
using Kesh.Testing;
using Kesh.Ui.Tool;

namespace Kesh.Benchmarks.Fight;

/// <summary>
/// Measures how much work each frame takes in duels of the real game, both in preparations and in large fights. In a
/// wide window, also compares frames with and without the surroundings of the field. Needs no display.
/// </summary>
internal static class BattleMeasures
{
    private const int Crowd = 40;
    private const int Frames = 3000;
    private const int WarmUp = 600;

    /// <summary>Number of cards that each side gets in a round. After the second round the field is full.</summary>
    private const int Summons = 12;

    /// <summary>Number of frames after which the field's surroundings are hidden or shown again.</summary>
    private const int Turn = 50;

    /// <summary>
    /// Holds the batches of the latest frame only. CountDrawCalls clears and refills it, and Run
    /// reads the pages from it afterwards.
    /// </summary>
    private static readonly DrawBatches Batches = new();

    /// <summary>All texture pages that a battle has used.</summary>
    private static readonly HashSet<TexturePage> Pages = [];

    public static void Run()
    {
        Tweaks.Instance.AutoPlay = true;
        using var game = new PaintedGame(Program.Window.Width, Program.Window.Height, "en", 1f / 60f);
        FillFields(game);
        var (fight, rest) = (new List<Frame>(Frames), new List<Frame>(Frames));
        // Turn counts every measured frame, whereas passed counts only crowded fight frames, so
        // the warm-up lasts until enough of those have gone by.
        for (var (passed, turn) = (0, 0); fight.Count < Frames; turn++)
        {
            if (game.Game.IsHome)
            {
                Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
                game.Game.Until(() => ScreenType.HudNew.IsOpened() && !ScreenType.BattleIntro.IsOpened(), "a battle");
            }

            // Even blocks of 50 turns show the surroundings and odd ones hide them: turns 0 to 49
            // are shown, and turn 50 gives 50 / 50 = 1, which hides them.
            if (turn % Turn == 0 && game.Stage.Root.GetInChildren<BattlegroundView>()?.Surroundings is { } surroundings)
            {
                surroundings.Node.ActiveSelf = turn / Turn % 2 == 0;
            }

            // The first two frames of each block are marked, so that Compare can leave out the
            // cost of the switch itself.
            var frame = Step(game) with { IsBare = turn / Turn % 2 != 0, IsTurn = turn % Turn < 2 };
            var phase = game.Game.Project.AppContext.AppPhase.Value == Client.Foundation.AppPhase.Battle
                ? game.Scene.Get<BattleContext>().BattlePhase.Value : BattlePhase.Unknown;
            if (phase is BattlePhase.RoundFight or BattlePhase.RoundPreparation)
            {
                // The set keeps each page once, however many batches or frames use it. Batches
                // without a page are dropped.
                Pages.UnionWith(Batches.All.ToArray().Select(static batch => batch.Page).OfType<TexturePage>());
            }

            // The order of the conditions matters: passed grows only if the phase and the crowd
            // fit. The first 600 such frames are dropped, and the 601st is the first one kept.
            if (phase == BattlePhase.RoundFight && frame.Units >= Crowd && ++passed > WarmUp)
            {
                fight.Add(frame);
            }
            else if (phase == BattlePhase.RoundPreparation && passed > WarmUp && rest.Count < Frames)
            {
                rest.Add(frame);
            }

            CloseResults();
        }

        var isWide = WindowShape.IsWide(game.Stage.Size);
        Tell($"{fight.Average(static frame => frame.Units):F0} fighting units", fight);
        Tell("preparations", rest);
        if (isWide)
        {
            Compare("fight", fight);
            Compare("preparation", rest);
        }

        // Counts 4 bytes a pixel, so a page of 2048 × 2048 makes 16 MB. The factor is a double,
        // which keeps the product from overflowing an int.
        Console.WriteLine(
            $"{Pages.Sum(static page => 4.0 * page.Width * page.Height) / (1 << 20):F0} MB of pictures and letters ({(isWide ? 85 : 64)} wanted)");
        Tweaks.Instance.AutoPlay = false;
    }

    /// <summary>
    /// Waits for art before the clock starts, and counts units and draw calls after it has stopped,
    /// so only the game's own step is measured. Without a fight view, the frame has 0 units.
    /// </summary>
    private static Frame Step(PaintedGame game)
    {
        game.WaitForArt();
        var (bytes, start) = (GC.GetAllocatedBytesForCurrentThread(), CpuClock.Milliseconds);
        game.Game.Step();
        var time = CpuClock.Milliseconds - start;
        bytes = GC.GetAllocatedBytesForCurrentThread() - bytes;
        var units = game.Stage.Root.GetInChildren<FightView>()?.Units.Count(static view => view.Unit is { Hp: > 0 }) ?? 0;
        return new Frame(time, bytes, CountDrawCalls(game.Stage.DrawList), units);
    }

    private static int CountDrawCalls(DrawList list)
    {
        Batches.Clear();
        foreach (ref readonly var item in list.Items)
        {
            Batches.Add(item, 0);
        }

        return Batches.All.Length;
    }

    private static void FillFields(PaintedGame game)
    {
        var storage = game.User.Storage;
        foreach (var round in storage.Leagues.Values.SelectMany(static league => league.Rounds))
        {
            round.StartSummons = Summons;
        }

        foreach (var round in storage.Bots.Values.SelectMany(static bot => bot.RoundRewards))
        {
            round.StartSummons = Summons;
        }
    }

    private static void CloseResults()
    {
        foreach (var screen in (ReadOnlySpan<ScreenType>)[ScreenType.FightFinishDuel, ScreenType.FightRewardsDuel])
        {
            if (screen.IsOpened())
            {
                screen.Close();
            }
        }
    }

    private static void Tell(string what, List<Frame> frames)
    {
        var times = frames.Select(static frame => frame.Milliseconds).Order().ToArray();
        // The integer division rounds down, so 2999 still frames of 3000 give 99 %, and 100 %
        // means that no frame took memory.
        var still = frames.Count(static frame => frame.Bytes == 0) * 100 / frames.Count;
        Console.WriteLine(
            $"{what}: {times[times.Length / 2]:F2} ms of processor time a frame, {times[times.Length * 99 / 100]:F2} ms at the 99th percentile " +
            $"(under 2 wanted); {still} % of the frames take no memory; {frames.Max(static frame => frame.DrawCalls)} draw calls at most (under 40 wanted)");
    }

    private static void Compare(string what, List<Frame> frames)
    {
        var (all, bare) = (Median(false), Median(true));
        Console.WriteLine($"{what}: {all:F2} ms with surroundings, {bare:F2} ms without: {all / bare:F2} times as long (at most 1.33 wanted)");

        double Median(bool isBare)
        {
            // Each full block of 50 turns leaves at most 48 frames here.
            var times = frames.Where(frame => !frame.IsTurn && frame.IsBare == isBare).Select(static frame => frame.Milliseconds).Order().ToArray();
            return times[times.Length / 2];
        }
    }

    /// <param name="IsBare">Whether the surroundings are hidden.</param>
    /// <param name="IsTurn">Whether the surroundings have just been hidden or shown.</param>
    private readonly record struct Frame(double Milliseconds, long Bytes, int DrawCalls, int Units, bool IsBare = false, bool IsTurn = false);
}
