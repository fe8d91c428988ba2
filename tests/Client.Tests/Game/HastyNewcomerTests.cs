using System.Numerics;
using Kesh.Client.Foundation;
using Kesh.Client.Meta.Features.Tutorial;
using Kesh.Client.Records;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Newcomers click through the lessons at home in a hurry, often where they have just seen something else. Afterwards,
/// a calm player who follows the tutorial's hand must be able to finish the lesson.
/// </summary>
public sealed class HastyNewcomerTests : HastyFixture
{
    /// <summary>Number of lessons that count as finished at the beginning. The first one is a fight.</summary>
    private const int FirstLesson = 1;

    /// <summary>Maximum time that a calm player may need to finish the lesson, in seconds.</summary>
    private const double LongestLesson = 240;

    /// <summary>Time without a hand after which a calm player leaves the window on top, in seconds.</summary>
    private const double Patience = 5;

    /// <summary>Number of clicks on the same place after which a calm player gives up.</summary>
    private const int MaxClicks = 6;

    /// <summary>Every third series begins while the rewards of the first fight still fly.</summary>
    private const int RewardedSeeds = 3;

    private readonly string _saved = Directory.CreateTempSubdirectory("kesh-newcomer").FullName;

    protected override int Length => 25;

    private double Now => Stage.Loop.Clock.RealTime;

    private Vector2? PointsAt => (Window.GetWindow(ScreenType.TutorialDialog) as TutorialWindow)?.PointsAt;

    private bool IsFinished => User.TutorialPhaseIndex.Value > FirstLesson;

    [Fact]
    public void After_quick_actions_a_newcomer_can_still_finish_the_lesson() => PlayAll([1, 2, 3, 4, 6, 13, 44]);

    /// <summary>KESH_SEEDS sets the seeds, for example KESH_SEEDS=100-500.</summary>
    [Theory(Explicit = true)]
    [InlineData(false)]
    [InlineData(true)]
    public void After_many_quick_actions_a_newcomer_can_still_finish_the_lesson(bool isWide)
    {
        IsWide = isWide;
        PlayAll(QuickSeries.ReadSeeds("1-200"));
    }

    public override void Dispose()
    {
        base.Dispose();
        Directory.Delete(_saved, recursive: true);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { HasTutorial = true };

    protected override void Begin(int seed)
    {
        if (IsRunning)
        {
            EndGame();
        }

        if (Directory.EnumerateFileSystemEntries(_saved).Any())
        {
            KillServer();
            Copy(_saved, Folder);
            StartServer();
        }
        else
        {
            SaveNewcomer();
        }

        Seen.Clear();
        StartGame();
        if (seed % RewardedSeeds != 0)
        {
            Until(() => PointsAt != null, "the tutorial's hand");
            StepSeconds(0.5f);
            return;
        }

        // The player comes from the first fight, and the lesson waits for the rewards.
        var before = Project.Level;
        Until(() => Project.Level != before, "the login");
        Get<FightRewardStorage>().Add(CurrencyType.Gold, 60);
        Until(static () => ScreenType.Home.IsOpened(), "home");
        StepTimed(new Random(seed).Next(60));
    }

    private protected override QuickAction Choose(Random chance)
    {
        LookAround();
        var (held, pause) = (chance.Next(1, 10), (int)(60 * MathF.Pow(chance.NextSingle(), 2f)));
        var (name, place) = Seen.ElementAt(chance.Next(Seen.Count));
        var anywhere = Stage.Size * new Vector2(chance.NextSingle(), chance.NextSingle());
        return chance.Next(100) switch
        {
            < 50 when PointsAt is { } shown => QuickAction.Click("what the hand points at", shown, held, pause),
            < 65 => QuickAction.Click(name, place, held, pause),
            < 88 => QuickAction.Click($"somewhere on {Stage.Pointers.Top(anywhere)?.GetInParents<Window>()?.ScreenType}", anywhere, held, pause),
            < 90 => QuickAction.Click($"long press of {name}", place, chance.Next(20, 50), pause),
            < 93 => new($"{name} {place:0} to {anywhere:0}", () => place, () => anywhere, held + 1, pause),
            < 97 => QuickAction.Strike(Key.Enter, pause),
            < 99 => QuickAction.Strike(Key.Escape, pause),
            _ => QuickAction.Strike(Key.Space, pause),
        };
    }

    protected override string? FindFaultMeanwhile() =>
        !IsFinished && (ScreenType.SearchOpponent.IsOpened() || Project.AppContext.AppPhase.Value == AppPhase.Battle)
            ? "a duel has started in the middle of the lesson"
            : null;

    protected override string? FindFault()
    {
        var (end, shownAt, clicks, place) = (Now + LongestLesson, Now, 0, Vector2.Zero);
        while (!IsFinished)
        {
            StepSeconds(1f);
            if (Now > end || clicks > MaxClicks)
            {
                return $"the lesson can't be finished. On top: {Project.AppContext.TopScreen.Value}, the hand points at {PointsAt}";
            }

            if (PointsAt is { } shown)
            {
                (clicks, place, shownAt) = (Vector2.Distance(place, shown) < 1f ? clicks + 1 : 0, shown, Now);
                FollowCalmly();
            }
            else if (Now - shownAt > Patience)
            {
                LeaveWindow();
            }
        }

        return null;
    }

    /// <summary>Starts the game with a new player, and saves their files when the lessons at home begin.</summary>
    private void SaveNewcomer()
    {
        StartGame();
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the first fight");
        new SetTutorialPhaseCommand(FirstLesson).Send();
        StepSeconds(0.5f);
        EndGame();
        KillServer();
        Copy(Folder, _saved);
        StartServer();
    }

    private static void Copy(string from, string to)
    {
        Directory.Delete(to, recursive: true);
        Directory.CreateDirectory(to);
        foreach (var file in Directory.EnumerateFiles(from, "*", SearchOption.AllDirectories))
        {
            var copy = Path.Combine(to, Path.GetRelativePath(from, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }
    }

    /// <summary>Clicks on what the hand points at, or continues from the rewards.</summary>
    private void FollowCalmly()
    {
        StepSeconds(0.8f);
        if (PointsAt is { } place)
        {
            Click(place);
        }
        else
        {
            LeaveWindow();
        }
    }

    private void LeaveWindow()
    {
        if (Project.AppContext.AppPhase.Value == AppPhase.Battle)
        {
            Streams.Raise(DebugEvent.WinFight);
        }

        Click(FindWayOut() is { } way ? ScriptedHand.PlaceOf(way.Node) : new Vector2(2f, Stage.Size.Y / 2f));
    }
}
