using System.Runtime.CompilerServices;
using Kesh.Client.App.Scenes;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Simulation.Units;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Tests battles as a player sees them, with the field, the units and the castles. They are drawn, but without a real
/// window.
/// </summary>
public sealed class WatchedDuelTests : GameFixture
{
    public WatchedDuelTests() => Tweaks.Instance.AutoPlay = true;

    [Fact]
    public void Squads_are_visible_during_preparations_and_fights()
    {
        var (rounds, fights) = (0, 0);
        using var started = Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, data => rounds = data.RoundIndex + 1);
        using var fighting = Streams.Subscribe(SyncEvent.RoundFightStarted, () => fights++);
        StartAtHome();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => fights == 1, "the first fight");
        var units = UnitsSeen();
        Assert.Contains(units, static unit => unit.IsOpponent);
        Assert.Contains(units, static unit => !unit.IsOpponent);
        Assert.All(units, static unit => Assert.True(unit.Node.LocalScale.X > 0.3f, $"{unit.Card} can't be seen"));

        Until(() => rounds == 2, "the second round");
        StepSeconds(1f);
        units = UnitsSeen();
        Assert.Contains(units, static unit => unit is { IsOpponent: true, Ghost.Node.IsActive: true });
        Assert.Contains(units, static unit => unit is { IsOpponent: false, IsMovable: false });
        Until(() => fights == 2, "the second fight");
        Assert.Empty(Errors);
    }

    /// <summary>During the preparation, units that the player can't move are darker than the others.</summary>
    [Fact]
    public void No_unit_changes_its_brightness_at_once_when_a_fight_begins()
    {
        var (before, after) = (new Dictionary<int, float>(), new Dictionary<int, float>());
        using var ready = Streams.Subscribe<List<BattleUnit>>(SyncEvent.BattleUnitsReady, _ => Note(after));
        StartAtHome();
        Streams.Raise(UiEvent.StartBotFight, FightMode.Coop);
        Until(
            () =>
            {
                if (after.Count == 0)
                {
                    Note(before);
                }

                return after.Count > 0;
            },
            "the first fight");

        Assert.Contains(before.Values, static dark => dark > 0f);
        Assert.Contains(before.Values, static dark => dark == 0f);
        Assert.Equal(before.OrderBy(static unit => unit.Key), after.OrderBy(static unit => unit.Key));

        void Note(Dictionary<int, float> units)
        {
            units.Clear();
            foreach (var unit in UnitsSeen().Where(static unit => unit is { IsOpponent: false, UniqId: > 0 }))
            {
                units[unit.UniqId] = unit.Renderer!.FillPhase;
            }
        }
    }

    [Fact]
    public void The_winners_of_a_round_cheer()
    {
        var isOver = false;
        using var ended = Streams.Subscribe<PlayerEndRoundData>(NetPlayerEvent.RoundFinished, _ => isOver = true);
        StartAtHome();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);

        // All units that could cheer may have fallen, so the test may need more than one round.
        List<UnitView> winners;
        do
        {
            isOver = false;
            Until(() => isOver, "the end of a round");
            Step();
            winners = [.. Stage.Root.GetInChildren<FightView>()!.Units
                .Where(static unit => unit.State == UnitView.Presence.Standing && unit.MainAnimation!.HasAnimation("talent"))];
        }
        while (winners.Count == 0);

        Assert.All(winners, static unit => Assert.Equal("talent", unit.MainAnimation!.Animation));
    }

    /// <summary>
    /// A minimised window runs only a few frames per second, unless the game asks for more. In a battle, the other
    /// players' games may depend on this one.
    /// </summary>
    [Fact]
    public void Only_battles_ask_for_frequent_frames_while_nobody_sees_them()
    {
        StartAtHome();
        StepSeconds(5f);
        Assert.False(Loop.IsBusy);

        var (fights, rests) = (0, 0);
        using var fighting = Streams.Subscribe(SyncEvent.RoundFightStarted, () => fights++);
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        WaitFor(ScreenType.BattleIntro);
        Until(
            () =>
            {
                rests += Loop.IsBusy ? 0 : 1;
                return fights == 2;
            },
            "the second fight");
        Assert.Equal(0, rests);

        Streams.Raise(DebugEvent.WinFight);
        WaitFor(ScreenType.FightFinishDuel);
        StepSeconds(20f);
        Assert.False(Loop.IsBusy);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// When the player goes home, the battle's windows must disappear together with its scene. Otherwise, closing one
    /// of them could open the next window of the battle.
    /// </summary>
    [Fact]
    public void A_player_can_go_home_from_the_result()
    {
        StartAtHome();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        WaitFor(ScreenType.BattleIntro);
        Streams.Raise(DebugEvent.WinFight);
        WaitFor(ScreenType.FightFinishDuel);
        Streams.Raise(UiEvent.FightModeReturnToBase);
        var emptyFrames = 0;
        Until(
            () =>
            {
                emptyFrames += Stage.DrawList.QuadCount == 0 ? 1 : 0;
                return ScreenType.Home.IsOpened() && !ScreenType.LoadingSplashScreen.IsOpened();
            },
            "home");
        Assert.Equal(0, emptyFrames);
        StepSeconds(1f);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// A battle takes much memory. When the player is at home, nothing may refer to the previous battle any more.
    /// </summary>
    [Theory]
    [InlineData(FightMode.Duel, ScreenType.FightFinishDuel)]
    [InlineData(FightMode.Coop, ScreenType.FightFinish)]
    public void No_part_of_a_battle_stays_in_memory_at_home(FightMode mode, ScreenType result)
    {
        StartAtHome();
        var battle = PlayBattle();
        Until(() => Game.IsHome, "home");
        StepSeconds(5f);

        // A background thread that has just ended may still refer to something, so the test tries several times.
        Assert.Equal(0, Steady.FindLeast(() => CountKept(battle), enough: 0));

        // Use a separate method, because the test's own local variables would keep the battle in memory.
        [MethodImpl(MethodImplOptions.NoInlining)]
        WeakReference[] PlayBattle()
        {
            Streams.Raise(UiEvent.FightButtonClick, mode);
            WaitFor(result);
            var level = Stage.Root.GetInChildren<SceneLevel>()!.Level!;
            WeakReference[] battle = [new(level), new(level.Get<Teams>()), new(Window.GetWindow(result))];
            Streams.Raise(UiEvent.FightModeReturnToBase);
            return battle;
        }
    }

    [Fact]
    public void A_preparation_without_any_action_allocates_memory_only_for_the_countdown()
    {
        Tweaks.Instance.AutoPlay = false;
        StartAtHome();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => Project.AppContext.AppPhase.Value == Client.Foundation.AppPhase.Battle, "the battle");
        Until(() => Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation, "the preparation");
        StepSeconds(10f);
        var step = () => Loop.Step(0.016);

        // Each second, the countdown creates a new text, so a few of the frames may allocate memory.
        var taking = Steady.FindLeast(() => Enumerable.Range(0, 100).Count(_ => Allocations.Of(step) > 0), enough: 3, rounds: 8);
        Assert.Equal(BattlePhase.RoundPreparation, Get<BattleContext>().BattlePhase.Value);
        Assert.InRange(taking, 0, 3);
    }

    private static int CountKept(WeakReference[] parts)
    {
#pragma warning disable RS0030
        GC.Collect();
        GC.WaitForPendingFinalizers();
        GC.Collect();
#pragma warning restore RS0030
        return parts.Count(static part => part.IsAlive);
    }

    /// <summary>Tests the game as players have it, without the developers' tools.</summary>
    protected override Client.Foundation.GameOptions ChangeGame(Client.Foundation.GameOptions options) => options with { IsDev = false };

    private List<UnitView> UnitsSeen()
    {
        var units = new List<UnitView>();
        Stage.Root.GetAllInChildren(units, includeInactive: false);
        return units;
    }
}
