namespace Kesh.Content.Facts;

public enum PhaseType { Fight = 0, Base = 1 }

public enum ActivationCondition { None = 0, ReceivedCard = 1, CanUpgradeAnyCard = 2 }

public enum FinishCondition { FightFinish = 0, GetCard = 1, ReplaceDeckCard = 2, UpgradeAnyCard = 3, DialogsComplete = 4 }

public enum BotType { FirstEnemy = 0, SecondEnemy = 1, Teammate = 2 }

/// <summary>
/// A phase of the tutorial: a scripted battle, or dialogs outside battles. The order of the file names is the order of
/// the phases.
/// </summary>
public sealed class TutorialPhaseConf : Fact
{
    public string TechnicalName { get; set; } = "";

    public PhaseType PhaseType { get; set; }

    public ActivationCondition ActivationCondition { get; set; }

    public int ActivationConditionReceivedCardId { get; set; }

    public bool ActivateImmediately { get; set; }

    /// <summary>
    /// Whether the phase is skipped if the player has already upgraded a card, for example in this phase before closing
    /// the game. Only works if the phase ends with <see cref="FinishCondition.DialogsComplete"/>.
    /// </summary>
    public bool SkipAfterUpgrade { get; set; }

    /// <summary>What the player has to do to reach the next phase.</summary>
    public FinishCondition FinishCondition { get; set; }

    /// <summary>
    /// Whether the phase's duel ends without showing rewards. This has no effect in the last phase of the compulsory
    /// tutorial or in later phases.
    /// </summary>
    public bool HideFightRewards { get; set; }

    /// <summary>Whether the player starts the battle. Otherwise it starts by itself after the login.</summary>
    public bool WaitFightClick { get; set; }

    public FightMode FightMode { get; set; }

    public bool SkipIntro { get; set; }

    public bool AllowHandOnHome { get; set; }

    /// <summary>
    /// The deck of each bot. A bot that isn't listed uses its own deck. The cards that a bot places in a battle come
    /// from <see cref="Rounds"/> instead.
    /// </summary>
    public Dictionary<BotType, List<int>> BotCards { get; set; } = [];

    public List<PlaceMobInfo> Mobs { get; set; } = [];

    public List<TutorialRoundConf> Rounds { get; set; } = [];

    public List<BattleDialogInfo> Dialogs { get; set; } = [];

    public List<BaseDialogInfo> DialogSequence { get; set; } = [];

    /// <summary>
    /// Returns the cards that a player gets in a round. In the tutorial, the local player is always in the blue team.
    /// </summary>
    public List<PlaceCardInfo> GetSummonSequence(bool isBlue, int coopOrder, int roundIndex)
    {
        var round = Rounds[roundIndex];
        return (isBlue, coopOrder) switch
        {
            (true, 0) => round.PlayerSummonSequence,
            (true, _) => round.TeammateSummonSequence,
            (false, 0) => round.EnemySummonSequence,
            _ => round.SecondEnemySummonSequence,
        };
    }
}

public sealed class TutorialRoundConf
{
    public int PlayerCastleHp { get; set; } = 1000;

    public int EnemyCastleHp { get; set; } = 1000;

    public float EndRoundPopupLifetime { get; set; } = 1;

    public float FightTimer { get; set; } = 30;

    /// <summary>
    /// Whether the partner's bot waits until a dialog allows it to act. It only waits if its turn comes after the
    /// player's.
    /// </summary>
    public bool DelayTeammateLogic { get; set; }

    public List<PlaceCardInfo> EnemySummonSequence { get; set; } = [];

    public List<PlaceCardInfo> SecondEnemySummonSequence { get; set; } = [];

    public List<PlaceCardInfo> TeammateSummonSequence { get; set; } = [];

    public List<PlaceCardInfo> PlayerSummonSequence { get; set; } = [];
}
