namespace Kesh.Content.Battle;

/// <summary>
/// The rules of battles, and some settings of other parts of the game. Times are in seconds unless noted otherwise.
/// </summary>
/// <remarks>
/// Many numbers have a lower limit. Without it, a missing number would count as 0, and a battle could hang.
/// </remarks>
[SettingsTemplate(48, "gameSettings")]
public sealed partial class GameSettings : ContentEntity
{
    /// <summary>Number of cards in a deck. The deck window has no room for more than eight.</summary>
    [AtLeast(1), AtMost(8)] public int DeckSize;
    [ByCode(nameof(Skill.Code)), Required] public partial Skill? SkillLeagueRatingMax { get; }

    /// <summary>Number of decks that a player has. The deck window has no room for more than five buttons.</summary>
    [AtLeast(1), AtMost(5)] public int DeckCount;
    public partial BotLevels? DefaultBotLevel { get; }

    /// <summary>
    /// The bot that is stored in new accounts. The stored bot is used if no other is chosen, as in the tutorial. It
    /// also plays for players who leave a battle.
    /// </summary>
    [Required] public partial Bot? DefaultBot { get; }

    /// <summary>
    /// The bot that new players usually meet in duels and co-op battles; null for the bots of their league. It should
    /// be weak, so that they win most of these battles.
    /// </summary>
    public partial Bot? FirstDuelsBot { get; }

    /// <summary>
    /// Number of battles after which a player no longer counts as new. Battles of the tutorial aren't included.
    /// </summary>
    public int FirstDuels;
    [AtLeast(1)] public int JoinAttemptsLimit;
    [Above(0)] public float RoomWaitingTime;
    [ByCode(nameof(Skill.Code)), Required] public partial Skill? SkillLeagueRating { get; }

    /// <summary>
    /// The statistics that the window of each card lists, unless the card excludes them.
    /// <see cref="Cards.SubunitsNumber"/> is listed only if it is above 1.
    /// </summary>
    [IdOf<CardStats>] public List<int> BaseCardStats;
    [AtLeast(1)] public int MaxRoundsCount;

    /// <summary>
    /// Usual number of lives of each side. Some windows have no room for more than four hearts.
    /// </summary>
    [AtLeast(1), AtMost(4)] public int WinRoundsCount;
    public List<MobData> Mobs;

    /// <summary>
    /// Maximum number of cards in the hand. Others wait in a pile. In a narrow window, a fourth card would be behind
    /// the fight button.
    /// </summary>
    [AtLeast(1), AtMost(3)] public int BattleShopLimit;
    public float DragOffset;
    [AtLeast(1)] public int SquadRowsCount;
    public float PrepareTimerAlertSeconds;

    /// <summary>
    /// Time after which a press opens a card's details. At 0, players couldn't place cards with a click any more.
    /// </summary>
    [Above(0)] public float CardInfoLongTapDelay;

    /// <summary>
    /// After a card has been dealt, it is less likely to be dealt again: its weight is divided by this number each
    /// time.
    /// </summary>
    [AtLeast(1)] public float RollWeightDivider;

    /// <summary>Time that a bot waits before it places its units in a duel or an adventure.</summary>
    public IntInterval BotFightUndoDelay;
    public float SwipeDuration;

    /// <summary>
    /// Number of times that a card can be dealt to a player in a battle. If all cards of the deck have reached this
    /// limit, any of them can be dealt again.
    /// </summary>
    [AtLeast(1)] public int SameUnitsLimit;

    /// <summary>
    /// Distance between units that stand one behind the other to attack the same target, in field units.
    /// </summary>
    [Above(0)] public float UnitsVerticalOffset;

    /// <summary>Number of hit points in one segment of a health bar.</summary>
    [AtLeast(1)] public int HpInCell;
    public float EmptyBattlefieldTimer;
    [Above(0)] public float BattleBoostTimer;
    [Above(0)] public float BattleBoostFactor;
    [Above(0)] public float BattleFinalBoostTimer;
    [Above(0)] public float BattleFinalBoostFactor;

    /// <summary>
    /// Number of absences at which a player loses an online battle. An absence begins when the player minimizes the
    /// game's window.
    /// </summary>
    [AtLeast(1)] public int BattleCollapseLimit;
    public int PvpDailyVideoLimit;
    public int FightsWithoutAds;

    /// <summary>The rounds of co-op battles, with one entry for each round.</summary>
    [Required] public List<RoundInfo> TeamModeRounds;

    /// <summary>
    /// Whether the numbers on the partner's cells are visible from the beginning of a round. If this is false, they
    /// appear when the squad changes. Such a number tells how many cards strengthen the cell.
    /// </summary>
    public bool DisableTeammateField;

    /// <summary>The same as <see cref="BattleShopLimit"/> for co-op battles.</summary>
    [AtLeast(1), AtMost(3)] public int CoopBattleShopLimit;
    public int PingsLimit;

    /// <summary>Time that a bot waits before it places each unit in a co-op battle.</summary>
    public FloatInterval BotThinkingTime;
    [Above(0)] public float MasterPingInterval;
    [Above(0)] public float RttTreshold;
    [Above(0)] public float PhotonRttTreshold;
    [Above(0)] public float CoopBoostTimer;
    [Above(0)] public float CoopBoostFactor;
    [Above(0)] public float CoopFinalBoostTimer;
    [Above(0)] public float CoopFinalBoostFactor;
    public partial Leagues? MinUnlockLeague { get; }
    public int RateWindowRating;
    public int RateWindowCooldown;
    public int RateWindowCountShow;
    [Above(0)] public float KeepAliveInBackground;

    /// <summary>
    /// Time without an answer after which a connection to the rooms' server counts as lost, in milliseconds.
    /// </summary>
    [Above(0)] public int DisconnectTimeout;
    public float BattleCryTimer;
    public int HighlightFightsCount;
    public partial DailyRewards? DefaultDailyRewardId { get; }
    public int PlaytestPresetId;

    /// <summary>Whether the game ends a fight early if it makes no progress.</summary>
    public bool EnableAbortSystem;
    public float BattleAbortWaitForDamageTimer;
    public float CoopAbortWaitForDamageTimer;
    public float BattleAbortNoUnitsTimer;
    public float CoopAbortNoUnitsTimer;
    public bool ShowFacebookSubscribeButton;
    [Asset(AssetKind.Picture)] public string CardClassMeleeIcon;
    [Asset(AssetKind.Picture)] public string CardClassRangeIcon;
    [Asset(AssetKind.Field), Required] public string BattlegroundSkin;

    public sealed partial class MobData : ContentEntity
    {
        [Required] public partial Cards? Card { get; }
        [AtLeast(1)] public int Count;
    }

    public sealed partial class RoundInfo : ContentEntity
    {
        /// <summary>
        /// Number of units that a player may place in the round, without those that are left from earlier rounds or
        /// were earned by the previous round's result.
        /// </summary>
        [AtLeast(0)] public int StartSummons;
        [AtLeast(0)] public int WinSummons;
        [AtLeast(0)] public int DefeatSummons;
        [AtLeast(0)] public int CastleHp;
        [Above(0)] public float PreparationTimer;
        [Above(0)] public float FightTimer;

        /// <summary>Factor for the castle's hit points.</summary>
        [Above(0)] public float RoundMod;
    }
}
