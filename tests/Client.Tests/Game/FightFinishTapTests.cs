using System.Numerics;
using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests that players can tap quickly through the result of a battle.</summary>
public sealed class FightFinishTapTests : GameFixture
{
    private const int MaxTaps = 20;

    /// <summary>The player starts to tap before the button that closes the result has appeared.</summary>
    [Theory]
    [InlineData(FightMode.Duel, ScreenType.FightFinishDuel)]
    [InlineData(FightMode.Coop, ScreenType.FightFinish)]
    public void A_player_who_taps_without_a_pause_gets_past_the_result_of_a_battle(FightMode mode, ScreenType result)
    {
        StartAtHome();
        Streams.Raise(UiEvent.StartBotFight, mode);
        Until(IsPreparation, "the fight");
        StepSeconds(1f);
        Streams.Raise(DebugEvent.WinFight);
        var button = WaitFor(result).GetButton(ButtonRole.Ok)!;
        var (wasDark, flashes) = (false, 0);
        using var watch = Stage.Loop.Every(FramePhase.EndOfFrame, () =>
        {
            var isDark = IsDark();
            flashes += wasDark && !isDark ? 1 : 0;
            wasDark |= isDark;
        });
        for (var tap = 0; tap < MaxTaps && result.IsOpened(); tap++)
        {
            Click(button, ButtonRole.Ok);
            StepSeconds(0.2f);
        }

        Assert.False(result.IsOpened());

        // The field behind the windows stays dark until the rewards are there.
        StepSeconds(0.3f);
        Assert.Equal((true, 0), (wasDark, flashes));
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Otherwise, the player would never see the offer to double the rewards. How many rewards there are decides where
    /// their button is. In the worst case, it is under the pointer.
    /// </summary>
    [Fact]
    public void A_double_click_on_the_result_of_a_coop_battle_leaves_its_rewards_open()
    {
        IsWide = true;
        StartAtHome();
        Streams.Raise(UiEvent.StartBotFight, FightMode.Coop);
        while (!ScreenType.FightFinish.IsOpened())
        {
            // Only end rounds during their fights. During the preparation, two bots could still choose the same cell.
            Until(() => ScreenType.FightFinish.IsOpened() || IsIn(BattlePhase.RoundFight), "the next fight");
            Streams.Raise(DebugEvent.WindRound);
            StepSeconds(1f);
        }

        var button = WaitFor(ScreenType.FightFinish).GetButton(ButtonRole.Ok)!.Button.Node;
        var (hand, place, position) = (new ScriptedHand(Stage), ScriptedHand.PlaceOf(button), button.WorldPosition);
        StepSeconds(1f);
        Tap();
        var rewards = WaitFor(ScreenType.FightRewardsCoop);
        StepSeconds(0.1f);
        PutUnderPointer();
        Tap();
        StepSeconds(1f);
        Assert.False(AreRewardsLeft());
        Assert.True(rewards.GetButton(ButtonRole.WatchAd)!.Button.Node.IsActive);
        PutUnderPointer();
        Tap();
        StepSeconds(1f);
        Assert.True(AreRewardsLeft());
        Assert.Empty(Errors);

        // Instead of closing the rewards, the button may first offer a chest for a video.
        static bool AreRewardsLeft() => ScreenType.Lootbox.IsOpened() || !ScreenType.FightRewardsCoop.IsOpened();

        // The button moves while the window grows.
        void PutUnderPointer() =>
            rewards.Node.WorldPosition += position - rewards.GetButton(ButtonRole.Continue)!.Button.Node.WorldPosition;

        void Tap()
        {
            var click = hand.Click(place);
            Until(() => click.IsCompleted, "the click");
        }
    }

    /// <summary>Whether a window darkens the whole field.</summary>
    private bool IsDark()
    {
        var (node, opacity) = (Stage.Pointers.Top(Vector2.One), 1f);
        var window = node?.GetInParents<Window>();
        for (; node != null; node = node.Parent)
        {
            opacity *= node.Get<AlphaGroup>()?.Alpha ?? 1f;
        }

        return window != null && opacity > 0.99f;
    }

    private bool IsPreparation() => IsIn(BattlePhase.RoundPreparation);

    private bool IsIn(BattlePhase phase) =>
        Project.AppContext.AppPhase.Value == AppPhase.Battle && Get<BattleContext>().BattlePhase.Value == phase;
}
