namespace Kesh.Content.Battle;

/// <summary>The rules of fights. Times are seconds. A missing number is 0, which here means a battle that hangs.</summary>
[SettingsTemplate(48, "gameSettings")]
public sealed partial class GameSettings : ContentEntity
{
    [Required] public int DeckSize;
    [ByCode(nameof(Skill.Code)), Required] public partial Skill? SkillLeagueRatingMax { get; }
    public int DeckCount;
    public partial BotLevels? DefaultBotLevel { get; }

    /// <summary>The opponent when a match names none.</summary>
    [Required] public partial Bot? DefaultBot { get; }
    public int JoinAttemptsLimit;
    public float RoomWaitingTime;
    [ByCode(nameof(Skill.Code)), Required] public partial Skill? SkillLeagueRating { get; }

    /// <summary>The lines that every card's window shows.</summary>
    [IdOf<CardStats>] public List<int> BaseCardStats;
    [Required] public int MaxRoundsCount;

    /// <summary>Lives of each side.</summary>
    [Required] public int WinRoundsCount;
    public List<MobData> Mobs;
    [Required] public int BattleShopLimit;
    public float DragOffset;
    public int SquadRowsCount;
    public float PrepareTimerAlertSeconds;
    public float CardInfoLongTapDelay;

    /// <summary>A card that was dealt becomes this many times rarer.</summary>
    [Required] public float RollWeightDivider;

    /// <summary>A bot's pause before it places its units, but for co-op fights.</summary>
    public IntInterval BotFightUndoDelay;
    public float SwipeDuration;

    /// <summary>Copies of one card dealt to a player; half of it in co-op fights.</summary>
    [Required] public int SameUnitsLimit;

    /// <summary>Field units between units that queue for one place.</summary>
    [Required] public float UnitsVerticalOffset;

    /// <summary>Hit points in one part of a health bar.</summary>
    [Required] public int HpInCell;
    public float EmptyBattlefieldTimer;
    [Required] public float BattleBoostTimer;
    [Required] public float BattleBoostFactor;
    [Required] public float BattleFinalBoostTimer;
    [Required] public float BattleFinalBoostFactor;

    /// <summary>How often a player may leave the running battle.</summary>
    [Required] public int BattleCollapseLimit;
    public int PvpDailyVideoLimit;
    public int FightsWithoutAds;

    /// <summary>The rounds of co-op fights, one entry for every round.</summary>
    [Required] public List<RoundInfo> TeamModeRounds;
    public bool DisableTeammateField;
    [Required] public int CoopBattleShopLimit;
    public int PingsLimit;

    /// <summary>A bot's pause before each unit it places in co-op fights.</summary>
    public FloatInterval BotThinkingTime;
    public float MasterPingInterval;
    public float RttTreshold;
    public float PhotonRttTreshold;
    [Required] public float CoopBoostTimer;
    [Required] public float CoopBoostFactor;
    [Required] public float CoopFinalBoostTimer;
    [Required] public float CoopFinalBoostFactor;
    public partial Leagues? MinUnlockLeague { get; }
    public int RateWindowRating;
    public int RateWindowCooldown;
    public int RateWindowCountShow;
    public float KeepAliveInBackground;

    /// <summary>Milliseconds.</summary>
    public int DisconnectTimeout;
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
    [Asset(AssetKind.Prefab), Required] public string BattlegroundSkin;

    public sealed partial class MobData : ContentEntity
    {
        public partial Cards? Card { get; }
        public int Count;
    }

    public sealed partial class RoundInfo : ContentEntity
    {
        /// <summary>Units that a player may place more at the start of the round.</summary>
        public int StartSummons;
        public int WinSummons;
        public int DefeatSummons;
        public int CastleHp;
        [Required] public float PreparationTimer;
        [Required] public float FightTimer;

        /// <summary>Factor of the castle's hit points.</summary>
        [Required] public float RoundMod;
    }
}
