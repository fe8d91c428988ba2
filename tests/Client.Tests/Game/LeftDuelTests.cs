/*
 * Leaves battles through the exit button or by ending the game, and checks what the player sees
 * and keeps. Start raises the event for the wanted mode and returns when the battle's controls are
 * on top, so that a test can press them at once. From there, a test either follows the windows to
 * the result or starts the game again to read the notice about the lost battle.
 */
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests what happens when a player leaves a duel before its end.</summary>
public sealed class LeftDuelTests : GameFixture
{
    [Fact]
    public void A_player_who_leaves_a_duel_is_offered_neither_gold_nor_a_chest()
    {
        StartAtHome();
        var gold = User.Gold.Value;
        Start(FightMode.Duel);
        Press(ScreenType.HudNew, ButtonRole.Exit);
        Press(ScreenType.FightEscape, ButtonRole.Ok);
        Press(ScreenType.FightFinishDuel, ButtonRole.Ok);

        // A beginner has no rating to lose, so the window with the rewards is skipped.
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Base, "the way home");
        WaitFor(ScreenType.Home);
        // The duel counts as a fight although it was left, but the gold is the same as before.
        Assert.Equal((gold, 1), (User.Gold.Value, User.FightsCount.Value));
        Assert.Empty(Errors);
    }

    [Fact]
    public void After_a_player_has_left_the_field_stays_dark_until_the_result_opens()
    {
        StartAtHome();
        Start(FightMode.Duel);
        Press(ScreenType.HudNew, ButtonRole.Exit);
        var question = WaitFor(ScreenType.FightEscape).Node;
        Press(ScreenType.FightEscape, ButtonRole.Ok);
        Assert.False(Stage.Pointers.Top(Stage.Size / 2f)?.IsUnder(question));
        // The condition is checked on each poll. The question must stay active until the result is
        // open and be gone in the same poll, or the field would show in between.
        Until(
            () =>
            {
                Assert.Equal(!ScreenType.FightFinishDuel.IsOpened(), question.IsActive);
                return ScreenType.FightFinishDuel.IsOpened();
            },
            "the result");
    }

    [Theory]
    [InlineData(FightMode.Duel, "LostDuel_free")]
    [InlineData(FightMode.Coop, "LostCoop_text")]
    public void A_game_that_was_closed_during_a_battle_says_at_the_next_start_what_that_cost(FightMode mode, string phrase)
    {
        StartAtHome();
        Start(mode);
        EndGame();
        // The notice is one of the popups at the start, so they are switched on before the game
        // starts again.
        Tweaks.Instance.SkipPopupsOnStart = false;
        StartGame();
        var told = WaitFor(ScreenType.PopupAlert).GetText(TextRole.Description)!.Value;
        Assert.Equal(User.Storage.GetPhrase(phrase), told);
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        EndGame();

        // At the next start, the notice about the battle doesn't appear again.
        StartGame();
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// A duel has its own event, which takes a bot's id instead of a mode.
    /// </summary>
    private void Start(FightMode mode)
    {
        if (mode == FightMode.Duel)
        {
            Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        }
        else
        {
            Streams.Raise(UiEvent.StartBotFight, mode);
        }

        Until(() => ScreenType.HudNew.IsOpened() && Project.AppContext.TopScreen.Value == ScreenType.HudNew, "the battle");
    }
}
