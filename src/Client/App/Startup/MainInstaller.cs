using Kesh.Client.App.Container;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Platform.Offers;
using Kesh.Client.App.Player.Changes;
using Kesh.Client.App.StartPopups;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Rooms;

namespace Kesh.Client.App.Startup;

/// <summary>
/// What lives from one login to the next or to the reload: whatever follows the player through home and battles.
/// </summary>
public static class MainInstaller
{
    // The order counts: it is that of all calls which the objects get.
    public static void InstallBindings(Bindings bindings)
    {
        bindings.Single<StartScreensController>(atOnce: true);
        bindings.Single<MainController>(atOnce: true);
        bindings.Single<UserInfoController>(atOnce: true);
        bindings.Single<RoomMessageGate>();
        bindings.Single<PhotonRegionsManager>();
        bindings.Single<DuelPhotonManager>();
        bindings.Single<CoopPhotonManager>();
        bindings.Single<AdController>(atOnce: true);
        bindings.Single<OffersController>(atOnce: true);
        bindings.Single<MaintenanceController>(atOnce: true);

        // In the order in which their popups come.
        bindings.Single<BattleErrorQueueAdder>();
        bindings.Single<DailyBonusQueueAdder>();
        bindings.Single<NewLeagueQueueAdder>();
        bindings.Single<OffersQueueAdder>();
        bindings.Single<PvEUnlockQueueAdder>();
    }
}
