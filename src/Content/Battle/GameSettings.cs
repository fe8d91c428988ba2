namespace Kesh.Content.Battle;

/// <summary>The rules of fights. Times are seconds. A missing number is 0, which here means a battle that hangs.</summary>
[SettingsTemplate(48, "gameSettings")]
public sealed partial class GameSettings : ContentEntity
{
    [AtLeast(1)] public int DeckSize;
    [ByCode(nameof(Skill.Code)), Required] public partial Skill? SkillLeagueRatingMax { get; }
    [AtLeast(1)] public int DeckCount;
    public partial BotLevels? DefaultBotLevel { get; }

    /// <summary>The opponent when a match names none.</summary>
    [Required] public partial Bot? DefaultBot { get; }

    /// <summary>Plays against newcomers, by twos also beside them, and lets them win more often than not.</summary>
    public partial Bot? FirstDuelsBot { get; }

    /// <summary>As long as a player has fought fewer times, he is a newcomer.</summary>
    public int FirstDuels;
    [AtLeast(1)] public int JoinAttemptsLimit;
    [Above(0)] public float RoomWaitingTime;
    [ByCode(nameof(Skill.Code)), Required] public partial Skill? SkillLeagueRating { get; }

    /// <summary>The lines that every card's window shows.</summary>
    [IdOf<CardStats>] public List<int> BaseCardStats;
    [AtLeast(1)] public int MaxRoundsCount;

    /// <summary>Lives of each side.</summary>
    [AtLeast(1)] public int WinRoundsCount;
    public List<MobData> Mobs;
    [AtLeast(1)] public int BattleShopLimit;
    public float DragOffset;
    [AtLeast(1)] public int SquadRowsCount;
    public float PrepareTimerAlertSeconds;
    public float CardInfoLongTapDelay;

    /// <summary>A card that was dealt becomes this many times rarer.</summary>
    [AtLeast(1)] public float RollWeightDivider;

    /// <summary>A bot's pause before it places its units, but for co-op fights.</summary>
    public IntInterval BotFightUndoDelay;
    public float SwipeDuration;

    /// <summary>Copies of one card dealt to a player; half of it in co-op fights.</summary>
    [AtLeast(1)] public int SameUnitsLimit;

    /// <summary>Field units between units that queue for one place.</summary>
    [Above(0)] public float UnitsVerticalOffset;

    /// <summary>Hit points in one part of a health bar.</summary>
    [AtLeast(1)] public int HpInCell;
    public float EmptyBattlefieldTimer;
    [Above(0)] public float BattleBoostTimer;
    [Above(0)] public float BattleBoostFactor;
    [Above(0)] public float BattleFinalBoostTimer;
    [Above(0)] public float BattleFinalBoostFactor;

    /// <summary>How often a player may leave the running battle.</summary>
    [AtLeast(1)] public int BattleCollapseLimit;
    public int PvpDailyVideoLimit;
    public int FightsWithoutAds;

    /// <summary>The rounds of co-op fights, one entry for every round.</summary>
    [Required] public List<RoundInfo> TeamModeRounds;
    /// <summary>Otherwise the numbers on the partner's cells go when a round begins, and come back with the next change.</summary>
    public bool DisableTeammateField;
    [AtLeast(1)] public int CoopBattleShopLimit;
    public int PingsLimit;

    /// <summary>A bot's pause before each unit it places in co-op fights.</summary>
    public FloatInterval BotThinkingTime;
    [Above(0)] public float MasterPingInterval;
    public float RttTreshold;
    public float PhotonRttTreshold;
    [Above(0)] public float CoopBoostTimer;
    [Above(0)] public float CoopBoostFactor;
    [Above(0)] public float CoopFinalBoostTimer;
    [Above(0)] public float CoopFinalBoostFactor;
    public partial Leagues? MinUnlockLeague { get; }
    public int RateWindowRating;
    public int RateWindowCooldown;
    public int RateWindowCountShow;
    [Above(0)] public float KeepAliveInBackground;

    /// <summary>Milliseconds.</summary>
    [Above(0)] public int DisconnectTimeout;
    public float BattleCryTimer;
    public int HighlightFightsCount;
    public partial DailyRewards? DefaultDailyRewardId { get; }
    public int PlaytestPresetId;

    /// <summary>Ends fights that can't end by themselves.</summary>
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
        /// <summary>Units that a player may place more at the start of the round.</summary>
        [AtLeast(0)] public int StartSummons;
        [AtLeast(0)] public int WinSummons;
        [AtLeast(0)] public int DefeatSummons;
        [AtLeast(0)] public int CastleHp;
        [Above(0)] public float PreparationTimer;
        [Above(0)] public float FightTimer;

        /// <summary>Factor of the castle's hit points.</summary>
        [Above(0)] public float RoundMod;
    }
}
