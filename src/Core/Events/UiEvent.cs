namespace Kesh.Core.Events;

/// <summary>
/// Intents of the player, screens, input, switches of the battle's interface, tutorial steps and rewards.
/// The comment behind a member names its payload; without one it is raised bare.
/// </summary>
[Channel(Delivery.Direct)]
public enum UiEvent
{
    Undefined,
    OpenScreen, // ScreenQuery
    OpenScreenWithType, // ScreenQuery
    CloseScreen, // ValueTuple<ScreenType>
    CloseAllScreens,
    DumpScreens,
    MatchingCancel,
    BuyCardUnit, // BuyCardUnitInfo
    SellCardUnit, // ShopCard
    SquadManagementDisable,
    FightModeReturnToBase,
    ResetUser,
    ShowDamageLog,
    StartBotFight, // FightMode
    SquadManagementEnable,
    SaveUserPrefs,
    PlayOpponentFadeOut, // float
    StartTutorialFight, // TutorialPhaseConf
    DisableFightButton,
    EnableFightButton,
    SetUnitMovingState, // bool
    SetSummonClicksDisabled, // bool
    SetSummonDragDisabled, // bool
    TutorialRoundPreparationStarted,
    TutorialRoundFightStarted,
    TutorialRoundFinishWindowOpened,
    TutorialUnitFirstAttack, // string
    TutorialFightButtonPressed,
    TutorialSquadUnitMoved, // SquadUnit
    EnableMovingConstraints, // PlacementConstraints
    DisableMovingConstraints,
    BattleScreenTouch,
    UserReplaceCard, // GridCellReplaceInfo
    UserReplaceEmoji, // GridCellReplaceInfo
    SetHudButtonsDisabled, // bool
    LocalSmileShown,
    CardDragBegin, // ScreenCardInfo
    CardDrag, // CardDragInfo
    CardDragEnd, // ScreenCardInfo
    ActivateBaseTutorial, // TutorialPhaseConf
    ScreenOpened, // ScreenOpeningInfo
    ScreenClosed, // ScreenType
    ScreenButtonClick, // ClickInfo
    GetUIObject, // not used
    GetScreenButton, // Action<ScreenButtonInfo>
    GetScreenText, // Action<ScreenTextInfo>
    GetScreenTextInput, // Action<ScreenTextInputInfo>
    GetScreenDropdown, // Action<ScreenDropdownInfo>
    GetScreenToggle, // Action<ScreenToggleInfo>
    GetScreenImage, // Action<ScreenImageInfo>
    GetScreenVideoPlayer, // Action<ScreenVideoPlayerInfo>
    GetScreenScroller, // Action<ScreenScrollerInfo>
    FightButtonClick, // FightMode
    GetWindow, // Action<Window>
    UpgradeCard, // CardUpgradeData
    SelectDeckCard, // CardInfo
    CardViewed,
    PrintSoundStatuses, // Action<string>
    LeagueCardCellClick, // the league screen's DataClickInfo
    LeagueMoneyCellClick, // the league screen's DataClickInfo
    LeagueLootboxCellClick, // the league screen's DataClickInfo
    LeagueEmojiCellClick, // the league screen's DataClickInfo
    LeagueAvatarCellClick, // the league screen's DataClickInfo
    LeagueAvatarFrameCellClick, // the league screen's DataClickInfo
    ClientHandlerAddUserCard, // CardInfo
    ClientHandlerGetLeagueReward, // int
    ClientHandlerAddUserGold, // int
    ClientHandlerAddUserMoney, // MoneyCount
    ClientHandlerAddUserBonus, // Bonus
    ClientHandlerAddUserBonusInfo, // BonusInfo
    ClientHandlerAddUserBonusList, // List<BonusInfo>
    ClientHandlerGetBattlePassReward, // the battle-pass screen's DataClickInfo
    BattlePassCardCellClick, // not used
    BattlePassMoneyCellClick, // not used
    BattlePassLootboxCellClick, // not used
    ClientHandlerGetFreeLootbox, // int
    TutorialNextPhase, // FinishCondition
    TutorialNextPhaseChanging, // FinishCondition
    ScreenActivated, // ScreenType
    ClientHandlerDailyBonusCollected,
    NetworkError,
    AuthNetworkError,
    LootboxCooldownUpdated,
    QuestsUpdateComplete,
    QuestsNotificationUpdated,
    TakeQuest, // (int, Action)
    ChallengeFinishTask, // ChallengeFinishTaskInfo
    RerollQuest, // int
    ShowAdForQuestReroll, // QuestRerollContext
    StartEsrvMatchingClick,
    CancelEsrvMatchingClick,
    ButtonRefIdUpdated, // SearchButtonInfo
    OfflinePlayerEscape,
    SlavePlayerEscape,
    TeammateCardBuy,
    MainMenuTabActivated, // MainMenuTabs
    MainMenuTabSwitched, // MainMenuTabSwitchData
    ShowNotification, // string
    TeamsReady,
    AppFocusChanged, // bool
    AppPausedChanged, // bool
    BattleFocusChanged, // bool
    BattlePassCellClick, // the battle-pass screen's DataClickInfo
    StartDuelFightWithBotId, // int
    StartIntro,
    FinishIntro,
    ResetNexuses,
    DisableHud,
    EnableHud,
    PlayVideoAd, // VideoAdContext
    TestifyWaitWindowOpenedFailed, // ScreenType
    ClientHandlerAddUserBattlePassScoreIgnoreCap, // int
    BuyConsumable, // PaymentData
    BuyConsumableBankItem, // PurchaseConfirmContext
    ClientHandlerCheckFightDailyVideo,
    AddTurnPopup, // StateRole
    OffersUpdated,
    GetScreenInfo, // (Action<ScreenInfo>, ScreenType)
    TutorialPingShown,
    SetPingsDisabled, // bool
    TutorialTriggerTeammateBot,
    BaseScreenTouch,
    SetBattleUnitSellingDisabled, // bool
    AcceptLike,
    CancelLike,
    AcceptRateUs, // int
    CancelRateUs,
    AcceptReview,
    CancelReview,
    StartCoopFightWithBotId, // int
    BattleBackgroundTimeLimitReached,
    PhotonDisconnected, // the room client's DisconnectCause
    CollapseLimitReached,
    CoopMatchingError,
    GoBackToScreen, // ScreenType
    DeviceShaken,
    TouchCountChanged, // int
    OpenScreenUnique, // ScreenQuery
    TimerSinceDialogStartComplete,
    LoadBase,
    LoadCoreGameplay,
    ShowMatchingWarning,
    ForceUpdateStorage, // Storage
    GetOpenedScreens, // Action<List<ScreenType>>
    BattleEscape,
    Swipe, // SwipeData
    BotReplace, // Player
    BattleUnhandledError,
    DelaySceneChanging, // Task
    DevCriticalError, // string
    RestoreSiblings,
    SiblingRestored,
    ReserveBuyCardUnit, // bool
    RestartOffline, // BattleContext
    UserNotificationEnableChanged, // bool
    UpdateLeagueBubblePosition, // the UI element's node
    ScreenQueueFinished,
    ShowTopPanel,
    HideTopPanel,
    EnqueueBattleError, // BattleErrorType
    OpenInfoPopup, // AbstractInfoBubbleContext
    TabClicked, // MainMenuTabs
    CloseInfoBubble, // AbstractInfoBubbleContext
    AdventureModeButtonClick,
    AdventureModeReturnToBase,
    ClientHandlerAddUserItem, // ItemInfo
    ShowTouches,
    OpenBattleBonusInfo, // BattleBonusInfoContext
    CloseBattleBonusInfo, // BattleBonusInfoContext
}
