/// <summary>
/// Names with which code opens, closes and finds screens. The value of a new member is
/// <see cref="Kesh.Client.Ui.Roles.StableName.Hash"/> of its name, so that it stays the same if the member moves.
/// </summary>
public enum ScreenType
{
    /// <summary>
    /// Undefined stands for no screen. TopScreen holds it when no screen is open, and
    /// UIController.Close takes it as a request to close whichever screen was opened last.
    /// </summary>
    Undefined = 0, LoadingSplashScreen = 1, Base = 2, MainMenu = 3, PopupNetworkError = 4, SearchOpponent = 5,
    DeckManagement = 6, PopupAlert = 7, Settings = 8, BattleHud = 9, BattleFinish = 10, RoundPrepare = 11,
    /// <summary>
    /// The popup queue opens its popups only while Home is the last open screen. TutorialDialog
    /// stays open on DebugEvent.GoBack.
    /// </summary>
    RoundFight = 12, VideoTutorial = 13, Home = 14, Lang = 15, HudNew = 16, RoundPopup = 17, TutorialDialog = 18,
    CardPopup = 19, Deck = 20, CardReward = 21, BattleCardInfo = 22, Leagues = 23, BattlePass = 24, Lootbox = 25,
    DailyBonus = 26, NewLeague = 27, NewVersion = 28, FightEscape = 29, BonusCards = 30, Console = 31, YourTurn = 32,
    /// <summary>
    /// Small values don't follow the order of the list: FightConfigurator is 37 but stands before
    /// 34, and BattleIntro further down has 33. Always write the value out, because an implicit one
    /// would be the previous value plus one and could equal that of another member.
    /// </summary>
    FightConfigurator = 37, BpLevelBuy = 34, BpOffer = 35, TestPayments = 36, BattleUpdate = 1441922335,
    PopupMessage = -2138153539, CoopFinish = -2033010708, BattleIntro = 33, Bank = -1516408780,
    PopupCommon = -1693934577, PurchaseConfirm = -2037002415, Reward = 2027218411, FightFinish = 1477786419,
    FightRewardsCoop = -1266340784, VideoStub = 22877817, Quests = 1375430261, PopupReplaceQuest = 1298159930,
    /// <summary>
    /// The sorting order in LockScreen's row is the limit for Window.IsAboveLocks: only windows of
    /// screens with a higher order get true. Without such a row, the limit is 0.
    /// </summary>
    LockScreen = 262705787, PopupOffer = -943938038, PopupVideoOffer = 1464219335, NewCastleLevel = -83442818,
    PopupLike = 1464219336, PopupReview = 308591844, PopupRateUs = 718528542, Waiting = 1644070551,
    Testify = 1997914620, TechWorks = 710146592, BattlePassPremiumPopup = 1777609544,
    SeasonLeagueChest = -1813151049, InfoBubble = -973678764, MailList = 120239943, MailMessage = -370700104,
    NewChestPopup = 969918527, ReplacementChestPurchasePopup = 1096326926, LuckChestPurchasePopup = -115935651,
    ChoiceChestPurchasePopup = -988966289, AddCardsCheatPanel = 1631082091, UserProfile = -1619550958,
    CardPopupWithTopPanel = 1997236556, PopupDeleteAccount = -1926644558, PopupCancelAccountDeletion = 1185081577,
    PopupNotEnoughResources = 971213898, PopupConfirmPurchase = 589583403, KeysChestPurchasePopup = -65530702,
    /// <summary>
    /// When MainLoadingSplashScreen or LoadingSplashScreen closes, the popup queue pauses for 0.25
    /// seconds. Other screens cause no such pause.
    /// </summary>
    BonusCardsMortal = 1288550867, EventQuest = 1018329448, MainLoadingSplashScreen = -1277014806,
    CommandInput = 389235785, PresetSelector = 1608268820, PercentageInfoBubble = 84558420,
    CommonSelector = 1861243042, RandomCardsPopup = 698650406, PremiumPassOffer = -674590344,
    FightRewardsDuel = 2065544652, FightFinishDuel = 1849818679, Community = 474178367, Leaders = 1827009508,
    LeadersRewardsList = -1230468614, PopupTwoOptions = -1655908348, AccountSelect = 380264921, Hint = 1178975483,
    LanguageSelection = 88519034, PveSelection = -406438157, BattleBonusInfo = -578536223, PveStart = -793372673,
    PopupChainOffer = -1796239521, SetCardsLevelCheatPanel = -513459954, EditProfile = 472942203,
    SelectFrame = 350866401, SelectAvatar = -474823875, PopupPVEUnlocked = -597565488, PhoneStore = -602509221,
    PhoneSignIn = 1607734732,
    ConsoleLog = 375078307,
    PhonePage = -827035201,
}
