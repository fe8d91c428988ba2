namespace Kesh.Core.Events;

/// <summary>
/// Changes of the player's data, server traffic, purchases and what happens in a fight.
/// The comment behind a member names its payload; without one it is raised bare.
/// </summary>
[Channel(Delivery.Direct)]
public enum SyncEvent
{
    Undefined,
    BattleUnitDamage, // BattleUnitDamageInfo
    BattleUnitBuffAdded, // BattleUnitBuffInfo
    BattleUnitBuffRemoved, // BattleUnitBuffInfo
    BattleUnitsReady, // List<BattleUnit>
    BattleUnitDead, // not used
    BattleUnitSpawn, // BattleUnit
    UpdateUserInfo, // Amf
    ProcessAmfData, // Amf
    CardsUpdated,
    DailyOffersUpdated,
    PurchasedBankItemsUpdated,
    MatchingDuelSuccess, // Amf
    CollectedRatingRewardsUpdated,
    CollectedBattlePassRewardsUpdated,
    FightResult, // Amf
    AppReset, // Amf
    MatchingCoopSuccess, // Amf
    ArbitraryRequest, // Amf
    MatchingCoopError, // Amf
    BattlePassChanged, // DateTime
    EsrvPaymentResult, // Amf
    TolvBankProductLoaded,
    TolvBankProductLoadingFailed, // TOLVError
    TolvBankPurchaseSuccess, // TOLVBankPurchaseResult
    TolvBankCancelPurchase, // TOLVBankPurchaseResult
    TolvBankPendingPurchase, // TOLVBankPurchaseResult
    TolvBankPurchaseFailed, // TOLVBankPurchaseResult
    QuestIsUpdated, // Amf
    QuestsUpdated,
    UserAuthorized,
    UnitChangeCol, // UnitChangeColInfo
    BattleSubUnitDeath, // BattleSubUnitDeathInfo
    OfferExpired, // int
    OffersUpdated, // not used
    SeasonEnd, // Amf
    UserMailUpdated,
    MailBoxUpdated,
    BankChestsUpdated,
    RunRoomInfoConf, // RoomInfoConfig
    ReloadApp,
    Reconnect,
    SendEsrvCommand, // CommandBase
    SendWithoutCacheEsrvCommand, // CommandBase
    SceneUnloaded,
    StorageElementLoaded, // float
    RoundFightStarted,
    AdventureUpdated,
    MatchingDuelError, // Amf
    ChallengeUpdated,
    ChallengeUpdateComplete, // ChallengeStageData
    CommunityStatusesUpdated,
    EmojiUpdated,
    BattleStartedWithMode, // FightMode
    ParallelSessionDetected, // Amf
    BattleReset,
    ItemsUpdated,
    BattleUnitHeal, // BattleUnitHealInfo
    AvailableAvatarsUpdated,
    AvailableAvatarsFramesUpdated,
}
