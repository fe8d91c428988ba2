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
/// The player as the game knows him: the server's snapshots fill it, the player's own actions change it at once. A new
/// observer of a value hears the present one at once. Plain lists and maps tell nobody: who changes them raises an event.
/// </summary>
/// <param name="time">The server's clock.</param>
/// <param name="settings">Keep <see cref="PrefsData"/>.</param>
public sealed partial class UserInfo(ServerTime time, PersistentSettings settings) : IInitializable, IStorageUser, ISoundSwitches, IPlayer
{
    public const string ACCOUNT_DELETE_START_KEY = "AccountDeleteStart";

    /// <summary>Where the settings keep <see cref="PrefsData"/>.</summary>
    public const string PREFS_KEY = "UserInfoController.local";

    public ReactiveProperty<int> Id { get; } = new(0);

    /// <summary>The amounts by the currencies' codes. They are new ones after each <see cref="SetStorage"/>.</summary>
    public Dictionary<int, ReactiveProperty<int>> Money { get; } = [];

    public Dictionary<int, MoneyRegenerationInfo> MoneyRegeneration { get; } = [];

    public Dictionary<int, MoneyEarnedInfo> MoneyEarned { get; } = [];

    /// <summary>The server's counters by their codes. They are new ones after each <see cref="SetStorage"/>.</summary>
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

    /// <summary>The place of the active deck, from 0.</summary>
    public ReactiveProperty<int> DeckIndex { get; } = new(0);

    /// <summary>The ratings whose rewards were taken.</summary>
    public ReactiveCollection<int> CollectedRatingRewards { get; } = new();

    /// <summary>The points whose rewards were taken.</summary>
    public ReactiveCollection<int> CollectedBattlePassRewards { get; } = new();

    public ReactiveCollection<int> CollectedBattlePassPremiumRewards { get; } = new();

    /// <summary>When each free chest can be taken again.</summary>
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

    /// <summary>From 0.</summary>
    public ReactiveProperty<int> DailyRewardsIndex { get; } = new(0);

    public ReactiveProperty<int> DailyRewardsLeagueId { get; } = new(-1);

    /// <summary>When the daily bonus was last taken.</summary>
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

    /// <summary>The player's notes at the server. To write one, call <see cref="SetValue"/>.</summary>
    public ReactiveDictionary<string, string> KeyValue { get; } = new();

    /// <summary>How often each card was in a fight.</summary>
    public Dictionary<int, int> CardsUsage { get; } = [];

    public List<MailInfo> MailBox { get; } = [];

    /// <summary>The first one is the running one.</summary>
    public List<AdventureData> AdventureCollection { get; } = [];

    public ChallengeCollectionData ChallengeCollectionData { get; } = new();

    public ReactiveProperty<int> CastleLevel { get; } = new(0);

    public ReactiveProperty<int> CastleExperience { get; } = new(0);

    public ReactiveProperty<DateTime> BattlePassLastSeasonTime { get; } = new(DateTime.MinValue);

    public ReactiveProperty<int> BattlePassLastSeasonId { get; } = new(0);

    /// <summary>What is left to take from the last season's pass; the last one comes first.</summary>
    public List<int> BattlePassLastSeasonsRewards { get; } = [];

    public DateTime LastVideoErrorStatSentTime { get; set; }

    public DateTime LastPingsUpdateTime { get; set; }

    /// <summary>Waits to be shown.</summary>
    public List<BonusInfo>? LastLeagueSeasonReward { get; set; }

    /// <summary>Rating that a duel has cost in whose midst the game ended. Waits to be shown; none if there was no such duel.</summary>
    public int? LostDuelCost { get; set; }

    public Dictionary<int, BankLootboxInfo> BankLootboxesInProgress { get; } = [];

    /// <summary>The minimum when nobody asked for a deletion.</summary>
    public DateTime AccountDeletionTime { get; private set; }

    public Dictionary<int, CommunityRewardStatus> CommunitiesStatuses { get; } = [];

    public List<Emoji> AvailableEmoji { get; } = [];

    public List<Emoji> UnavailableEmoji { get; } = [];

    /// <summary>Those at hand in fights.</summary>
    public List<Emoji> EmojiDeck { get; } = new(4);

    public ReactiveProperty<IAvatarPart?> Avatar { get; } = new(null);

    public ReactiveProperty<IAvatarPart?> LastAvatar { get; } = new(null);

    public ReactiveProperty<IAvatarPart?> AvatarFrame { get; } = new(null);

    public ReactiveProperty<IAvatarPart?> LastAvatarFrame { get; } = new(null);

    /// <summary>Until when each avatar is the player's; the maximum is for ever.</summary>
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

    /// <summary>Above 0 with the premium pass.</summary>
    public ReactiveProperty<int> HasPremium => Skills[Skill.BattlePassPremium];

    public bool WithPremium => HasPremium.Value > 0;

    public ReactiveProperty<int> TreasureCommonLimit => Skills[Skill.CommonMapLimit];

    public bool IsHardTutorialComplete => TutorialPhaseIndex.Value >= Storage.BattlePassSettings.MinTutorialPhaseIndex;

    /// <summary>The active deck; an empty one while the decks are being told anew.</summary>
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
