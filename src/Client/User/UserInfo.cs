using Kesh.Client.Foundation;
using Kesh.Client.User.Adventure;
using Kesh.Client.User.Quests;
using Kesh.Client.User.Rewards;
using Kesh.Client.User.Shop;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Collections;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.User;

/// <summary>
/// The player as the game knows them. The server's snapshots fill in the data, and the player's own actions change it.
/// </summary>
/// <remarks>
/// A new observer of a reactive value receives the present value at once. Plain lists and dictionaries don't report
/// changes, so windows that show them need an event.
/// </remarks>
/// <param name="time">The server's clock.</param>
/// <param name="settings">Settings in which <see cref="PrefsData"/> is stored.</param>
public sealed partial class UserInfo(ServerTime time, PersistentSettings settings) : IInitializable, IStorageUser, ISoundSwitches, IPlayer
{
    public const string ACCOUNT_DELETE_START_KEY = "AccountDeleteStart";

    /// <summary>Key under which <see cref="PrefsData"/> is stored in the settings.</summary>
    public const string PREFS_KEY = "UserInfoController.local";

    public ReactiveProperty<int> Id { get; } = new(0);

    /// <summary>
    /// Amounts of money by currency code. <see cref="SetStorage"/> replaces these objects, so observers must subscribe
    /// again afterwards.
    /// </summary>
    public Dictionary<int, ReactiveProperty<int>> Money { get; } = [];

    public Dictionary<int, MoneyRegenerationInfo> MoneyRegeneration { get; } = [];

    public Dictionary<int, MoneyEarnedInfo> MoneyEarned { get; } = [];

    /// <summary>
    /// Counters that the server keeps for the player, such as the rating, by code. <see cref="SetStorage"/> replaces
    /// these objects, so observers must subscribe again afterwards.
    /// </summary>
    public Dictionary<string, ReactiveProperty<int>> Skills { get; } = [];

    public ReactiveProperty<string> Nick { get; } = new("");

    public ReactiveCollection<DeckInfo> Decks { get; } = new();

    public ReactiveCollection<CardInfo> AvailCards { get; } = new();

    public ReactiveCollection<ItemInfo> Items { get; } = new();

    public ReactiveCollection<DailyOffersState> DailyOffers { get; } = new();

    public ReactiveCollection<int> PurchasedBankItems { get; } = new();

    public ReactiveProperty<int> WinCount { get; } = new(0);

    public ReactiveProperty<int> FightsCount { get; } = new(0);

    public ReactiveProperty<int> SeasonLastRating { get; } = new(0);

    public ReactiveProperty<int> SeasonLastRatingMax { get; } = new(0);

    public ReactiveProperty<int> SeasonBestRating { get; } = new(0);

    public ReactiveProperty<int> FlawlessFightsCount { get; } = new(0);

    public ReactiveProperty<bool> IsMusicOn { get; } = new(true);

    public ReactiveProperty<bool> IsSoundOn { get; } = new(true);

    public ReactiveProperty<int> TutorialPhaseIndex { get; } = new(0);

    public ReactiveProperty<int> BotId { get; } = new(0);

    public ReactiveProperty<int> BotLevel { get; } = new(0);

    public ReactiveProperty<int> WinStreak { get; } = new(0);

    public ReactiveProperty<int> DefeatStreak { get; } = new(0);

    public ReactiveProperty<bool> ForceNextFightWithBot { get; } = new(false);

    /// <summary>Index of the active deck, from 0.</summary>
    public ReactiveProperty<int> DeckIndex { get; } = new(0);

    /// <summary>Ratings for which the player has already taken the reward.</summary>
    public ReactiveCollection<int> CollectedRatingRewards { get; } = new();

    /// <summary>Points of the battle pass for which the player has already taken the free reward.</summary>
    public ReactiveCollection<int> CollectedBattlePassRewards { get; } = new();

    public ReactiveCollection<int> CollectedBattlePassPremiumRewards { get; } = new();

    /// <summary>Times at which the player can take the free chests again, by chest id.</summary>
    public Dictionary<int, DateTime> LootboxCooldown { get; } = [];

    public int AppRateShown { get; set; }

    public int AppRate { get; set; }

    public DateTime AppRateTime { get; set; }

    public ReactiveProperty<int> TotalPaymentsCount { get; } = new(0);

    public PrefsData PrefsData { get; set; } = new();

    public ReactiveProperty<DateTime> DailyOffersAdResetTime { get; } = new(DateTime.MinValue);

    public ReactiveProperty<DateTime> DailyOffersResetTime { get; } = new(DateTime.MinValue);

    public ReactiveProperty<DateTime> AdventureLastRestore { get; } = new(DateTime.MinValue);

    public ReactiveProperty<int> DailyRewardId { get; } = new(0);

    /// <summary>Index of the next daily bonus that the player gets, from 0.</summary>
    public ReactiveProperty<int> DailyRewardsIndex { get; } = new(0);

    public ReactiveProperty<int> DailyRewardsLeagueId { get; } = new(-1);

    /// <summary>Time at which the player last took the daily bonus.</summary>
    public ReactiveProperty<DateTime> DailyRewardsTime { get; } = new(DateTime.MinValue);

    public ReactiveProperty<DateTime> RegisterTime { get; } = new(DateTime.MinValue);

    public ReactiveProperty<DateTime> ChestAdResetTime { get; } = new(DateTime.MinValue);

    public ReactiveProperty<int> ChestAdProgress { get; } = new(0);

    public DuelVideoBonus DuelVideoBonus => field ??= new(this);

    public AdventureVideoBonus AdventureVideoBonus => field ??= new(this);

    public ReactiveProperty<DateTime> PvpChestWinOpenTime { get; } = new(DateTime.MinValue);

    public ReactiveProperty<DateTime> PvpChestHelpOpenTime { get; } = new(DateTime.MinValue);

    public ReactiveProperty<int> PvpChestHelpCounter { get; } = new(0);

    public Dictionary<int, QuestInfo> Quests { get; } = [];

    public Dictionary<QuestInfo.QuestTypeE, int> QuestTypeToId { get; } = [];

    public Dictionary<int, OfferInfo> Offers { get; } = [];

    /// <summary>Values that are stored on the server. To change one, call <see cref="SetValue"/>.</summary>
    public ReactiveDictionary<string, string> KeyValue { get; } = new();

    /// <summary>
    /// Number of battles that the player has fought while a card was in their active deck, by card id.
    /// </summary>
    public Dictionary<int, int> CardsUsage { get; } = [];

    public List<MailInfo> MailBox { get; } = [];

    /// <summary>The player's events. The current one comes first.</summary>
    public List<AdventureData> AdventureCollection { get; } = [];

    public ChallengeCollectionData ChallengeCollectionData { get; } = new();

    public ReactiveProperty<int> CastleLevel { get; } = new(0);

    public ReactiveProperty<int> CastleExperience { get; } = new(0);

    public ReactiveProperty<DateTime> BattlePassLastSeasonTime { get; } = new(DateTime.MinValue);

    public ReactiveProperty<int> BattlePassLastSeasonId { get; } = new(0);

    /// <summary>
    /// Amounts of money from past battle passes that the player hasn't taken yet. The last one in the list is taken
    /// first.
    /// </summary>
    public List<int> BattlePassLastSeasonsRewards { get; } = [];

    public DateTime LastVideoErrorStatSentTime { get; set; }

    public DateTime LastPingsUpdateTime { get; set; }

    /// <summary>
    /// Rewards of the latest league season that the player hasn't seen yet; null or empty if there are none.
    /// </summary>
    public List<BonusInfo>? LastLeagueSeasonReward { get; set; }

    /// <summary>
    /// Battle that the player lost by restarting the game; null if there was none or if the player already knows.
    /// </summary>
    public LostBattle? LostBattle { get; set; }

    public Dictionary<int, BankLootboxInfo> BankLootboxesInProgress { get; } = [];

    /// <summary>
    /// Time at which the account will be deleted; <see cref="DateTime.MinValue"/> if the player hasn't asked for that.
    /// </summary>
    public DateTime AccountDeletionTime { get; private set; }

    public Dictionary<int, CommunityRewardStatus> CommunitiesStatuses { get; } = [];

    public List<Emoji> AvailableEmoji { get; } = [];

    public List<Emoji> UnavailableEmoji { get; } = [];

    /// <summary>Emoji that the player can use in battles.</summary>
    public List<Emoji> EmojiDeck { get; } = new(4);

    public ReactiveProperty<IAvatarPart?> Avatar { get; } = new(null);

    public ReactiveProperty<IAvatarPart?> LastAvatar { get; } = new(null);

    public ReactiveProperty<IAvatarPart?> AvatarFrame { get; } = new(null);

    public ReactiveProperty<IAvatarPart?> LastAvatarFrame { get; } = new(null);

    /// <summary>
    /// Times until which the player has each avatar, by avatar id. <see cref="DateTime.MaxValue"/> means for ever.
    /// </summary>
    public Dictionary<int, DateTime> AvailableAvatarsExpireDates { get; } = [];

    public Dictionary<int, DateTime> AvailableAvatarsFramesExpireDates { get; } = [];

    public AdventureModeData AdventureMode { get; } = new();

    public ReactiveProperty<int> Rating => Skills[Skill.LeagueRating];

    public ReactiveProperty<int> RatingMax => Skills[Skill.LeagueRatingMax];

    public ReactiveProperty<int> Gold => Money[(int)MoneyId.Gold];

    public ReactiveProperty<int> Gems => Money[(int)MoneyId.Gems];

    public ReactiveProperty<int> Tokens => Money[(int)MoneyId.Token];

    public ReactiveProperty<int> Keys => Money[(int)MoneyId.Keys];

    public ReactiveProperty<int> EventPoints => Money[(int)MoneyId.EventPoints];

    public ReactiveProperty<int> DoubleTokens => Money[(int)MoneyId.DoubleToken];

    public ReactiveProperty<int> BattlePassScores => Skills[Skill.BattlePassScores];

    public ReactiveProperty<int> BattlePassScoresCap => Skills[Skill.BattlePassScoresCap];

    /// <summary>Above 0 if the player has the premium pass.</summary>
    public ReactiveProperty<int> HasPremium => Skills[Skill.BattlePassPremium];

    public bool WithPremium => HasPremium.Value > 0;

    public ReactiveProperty<int> TreasureCommonLimit => Skills[Skill.CommonMapLimit];

    public bool IsHardTutorialComplete => TutorialPhaseIndex.Value >= Storage.BattlePassSettings.MinTutorialPhaseIndex;

    /// <summary>
    /// The active deck. If there is none, for example while a snapshot is replacing the decks, this is a new empty
    /// deck.
    /// </summary>
    public DeckInfo Deck => Decks.TryGetValue(DeckIndex.Value, out var deck) ? deck : new DeckInfo();

    public Leagues? LastLeagueSeason => Storage.FindLeagueByRating(SeasonLastRatingMax.Value);

    internal ServerTime Time => time;

    ReadOnlyReactiveProperty<bool> ISoundSwitches.IsMusicOn => IsMusicOn;

    ReadOnlyReactiveProperty<bool> ISoundSwitches.IsSoundOn => IsSoundOn;

    int IPlayer.Rating => Rating.Value;

    int IPlayer.RatingMax => RatingMax.Value;

    int IPlayer.TutorialPhaseIndex => TutorialPhaseIndex.Value;

    int IPlayer.GetMoney(int code) => Money.TryGetValue(code, out var amount) ? amount.Value : 0;

    int IPlayer.GetSkill(string code) => Skills.TryGetValue(code, out var skill) ? skill.Value : 0;

    string? IPlayer.GetValue(string key) => KeyValue.TryGetValue(key, out var value) ? value : null;
}
