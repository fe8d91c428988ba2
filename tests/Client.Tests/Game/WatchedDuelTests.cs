using System.Runtime.CompilerServices;
using Kesh.Client.App.Scenes;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game;

/// <summary>A battle as a player sees it, with its field, units and castles, but without a window.</summary>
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

    /// <summary>
    /// The battle's windows must disappear together with its scene. Otherwise their callbacks would open more windows
    /// in it.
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

    /// <summary>A battle is large, so nothing at home may keep the last one in memory.</summary>
    [Fact]
    public void No_part_of_a_battle_stays_in_memory_at_home()
    {
        StartAtHome();
        var battle = PlayBattle();
        Until(() => Game.IsHome, "home");
        StepSeconds(5f);

        // A worker that has just ended may still refer to something.
        Assert.Equal(0, Steady.FindLeast(() => CountKept(battle), enough: 0));

        // This is a separate method, so that its locals are gone when it ends.
        [MethodImpl(MethodImplOptions.NoInlining)]
        WeakReference[] PlayBattle()
        {
            Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
            WaitFor(ScreenType.FightFinishDuel);
            var level = Stage.Root.GetInChildren<SceneLevel>()!.Level!;
            WeakReference[] battle = [new(level), new(level.Get<Teams>()), new(Window.GetWindow(ScreenType.FightFinishDuel))];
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

        // The countdown creates a new text each second.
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

    /// <summary>The game runs as players have it, because the developers' lists of hits keep units in memory.</summary>
    protected override Client.Foundation.GameOptions ChangeGame(Client.Foundation.GameOptions options) => options with { IsDev = false };

    private List<UnitView> UnitsSeen()
    {
        var units = new List<UnitView>();
        Stage.Root.GetAllInChildren(units, includeInactive: false);
        return units;
    }
}
