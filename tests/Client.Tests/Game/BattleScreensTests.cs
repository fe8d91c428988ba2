/*
 * Plays a duel with a bot from the home screen back to it, pressing buttons only in the two
 * windows after the fight, because the AutoPlay tweak is on for the whole test.
 */
using Kesh.Client.App;
using Kesh.Client.App.Rewards;
using Kesh.Client.DevTools;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.Game;

public sealed class BattleScreensTests : GameFixture
{
    public BattleScreensTests() => Tweaks.Instance.AutoPlay = true;

    public override void Dispose()
    {
        // Tweaks.Instance is shared beyond this test, so the tweak is switched off again here;
        // otherwise, tests that run later in the process would inherit it.
        Tweaks.Instance.AutoPlay = false;
        base.Dispose();
    }

    [Fact]
    public void A_duel_leads_through_its_screens_and_home_again()
    {
        StartAtHome();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => ScreenType.BattleIntro.IsOpened(), "the intro");
        Until(() => ScreenType.RoundPopup.IsOpened(), "the first round");
        Until(() => ScreenType.BonusCards.IsOpened(), "the second round's cards");
        Press(ScreenType.FightFinishDuel, ButtonRole.Ok);
        Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        WaitFor(ScreenType.Home);

        Assert.Equal(AppPhase.Base, Project.AppContext.AppPhase.Value);
        Assert.NotEmpty(Get<FightRewardStorage>().Get());
        Assert.Empty(Errors);
    }
}
