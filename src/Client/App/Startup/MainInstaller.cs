using Kesh.Client.App.StartPopups;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Adventure;
using Kesh.Client.Battle.Match.Launch;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Meta.Features.Adventure;
using Kesh.Client.Meta.Features.BattlePass;
using Kesh.Client.Meta.Features.Quests;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Platform.Offers;
using Kesh.Client.Platform.RateUs;
using Kesh.Client.User.Changes;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Runtime;

namespace Kesh.Client.App.Startup;

/// <summary>
/// Objects that exist from the login in the loader until the next reload. They are used at home and in battles.
/// </summary>
public static class MainInstaller
{
    // The order matters: objects are initialized, ticked and disposed in this order.
    public static void InstallBindings(Bindings bindings)
    {
        bindings.Single<StartScreensController>(atOnce: true);
        bindings.Single<RateUsController>(atOnce: true);
        bindings.Single<MainController>(atOnce: true);
        bindings.Single<UserInfoController>(atOnce: true);
        bindings.Single<RoomMessageGate>();
        bindings.Single<PhotonRegionsManager>();
        bindings.Single<DuelPhotonManager>();
        bindings.Single<CoopPhotonManager>();
        bindings.Single<QuestController>(atOnce: true);
        bindings.Single<AdventureController>(atOnce: true);
        bindings.Single<ChallengeController>(atOnce: true);
        bindings.Single<AdController>(atOnce: true);
        bindings.Single<OffersController>(atOnce: true);
        bindings.Single<BattlePassController>(atOnce: true);
        BindBattles(bindings);
        bindings.Single<MaintenanceController>(atOnce: true);
        bindings.Single<ClockController>(atOnce: true);

        // The popups appear in this order.
        bindings.Single<UnseenRewardQueueAdder>();
        bindings.Single<LootboxRewardQueueAdder>();
        bindings.Single<BattleErrorQueueAdder>();
        bindings.Single<LostBattleQueueAdder>();
        bindings.Single<DailyBonusQueueAdder>();
        bindings.Single<LeagueRewardQueueAdder>();
        bindings.Single<NewLeagueQueueAdder>();
        bindings.Single<OffersQueueAdder>();
        bindings.Single<NewChestQueueAdder>();
        bindings.Single<RateUsQueueAdder>();
        bindings.Single<PvEUnlockQueueAdder>();
    }

    /// <summary>
    /// Adds the objects that start battles, those that all battles share, and the films, which are silent fights in
    /// card windows.
    /// </summary>
    private static void BindBattles(Bindings bindings)
    {
        bindings.Slot(new Slot<BattleContext>());
        bindings.Single<BattleContextFactory>();
        bindings.Single<CurrentFightContent>();
        bindings.Face(static level => level.Get<CurrentFightContent>().Get());
        bindings.Single<FightFilms>();
        bindings.Single<BotRooms>();
        bindings.Single<OpponentSearch>();
        bindings.Single<MatchingController>();
        bindings.Single<BattleScreens>();
        bindings.Single<AdventureManager>();
        bindings.Single<StartOffers>();
        bindings.Single<AdventureModeController>();
        bindings.Single<FightRewardStorage>();
    }
}
