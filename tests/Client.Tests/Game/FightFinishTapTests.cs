using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;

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
        Until(
            () => Project.AppContext.AppPhase.Value == AppPhase.Battle && Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation,
            "the fight");
        StepSeconds(1f);
        Streams.Raise(DebugEvent.WinFight);
        var button = WaitFor(result).GetButton(ButtonRole.Ok)!;
        for (var tap = 0; tap < MaxTaps && result.IsOpened(); tap++)
        {
            Click(button, ButtonRole.Ok);
            StepSeconds(0.2f);
        }

        Assert.False(result.IsOpened());
        Assert.Empty(Errors);
    }
}
