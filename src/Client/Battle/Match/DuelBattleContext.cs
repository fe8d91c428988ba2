/*
 * Supplies the steps specific to duels and co-op battles: PreInitMode opens the HUD and a splash
 * screen before it calls SendPlayerReady, and OnBattleFinishEnded raises the event for returning
 * to base.
 */
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match;

/// <summary>A duel or a co-op battle.</summary>
public sealed class DuelBattleContext(
    BattleContext.InitConf conf, AppContext appContext, UserInfo userInfo, Storage storage, Tweaks tweaks,
    BattleTimeManager timeManager, IRoomClient rooms)
    : BattleContext(conf, userInfo, storage, tweaks, timeManager, rooms)
{
    public override void PreInitMode()
    {
        ScreenType.HudNew.Open();
        // Both conditions are needed: a tutorial fight after the first loading gets the ordinary
        // splash screen.
        if (IsTutorialFight && appContext.IsFirstLoading.Value)
        {
            ScreenType.MainLoadingSplashScreen.Open(1f);
        }
        else
        {
            ScreenType.LoadingSplashScreen.Open();
        }

        SendPlayerReady();
    }

    /// <summary>
    /// The event is raised whatever the arguments are.
    /// </summary>
    public override void OnBattleFinishEnded(bool fightContinue, PlayerBattleFinishData data) =>
        Streams.Raise(UiEvent.FightModeReturnToBase);
}
