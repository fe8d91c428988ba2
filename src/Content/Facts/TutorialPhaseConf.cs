namespace Kesh.Content.Facts;

public enum PhaseType { Fight = 0, Base = 1 }

public enum ActivationCondition { None = 0, ReceivedCard = 1, CanUpgradeAnyCard = 2 }

public enum FinishCondition { FightFinish = 0, GetCard = 1, ReplaceDeckCard = 2, UpgradeAnyCard = 3, DialogsComplete = 4 }

public enum BotType { FirstEnemy = 0, SecondEnemy = 1, Teammate = 2 }

/// <summary>A step of the tutorial: a scripted fight, or dialogs on the home screens. The files' names give the order.</summary>
public sealed class TutorialPhaseConf : Fact
{
    public string TechnicalName { get; set; } = "";

    public PhaseType PhaseType { get; set; }

    public ActivationCondition ActivationCondition { get; set; }

    public int ActivationConditionReceivedCardId { get; set; }

    public bool ActivateImmediately { get; set; }

    /// <summary>Who has upgraded a card knows already what it teaches, as when the game has ended in its midst.</summary>
    public bool SkipAfterUpgrade { get; set; }

    /// <summary>What leads to the next phase.</summary>
    public FinishCondition FinishCondition { get; set; }

    public bool HideFightRewards { get; set; }

    /// <summary>Otherwise the fight starts by itself after the login.</summary>
    public bool WaitFightClick { get; set; }

    public FightMode FightMode { get; set; }

    public bool SkipIntro { get; set; }

    public bool AllowHandOnHome { get; set; }

    /// <summary>The cards of each bot; one that isn't named plays a deck of its own.</summary>
    public Dictionary<BotType, List<int>> BotCards { get; set; } = [];

    public List<PlaceMobInfo> Mobs { get; set; } = [];

    public List<TutorialRoundConf> Rounds { get; set; } = [];

    public List<BattleDialogInfo> Dialogs { get; set; } = [];

    public List<BaseDialogInfo> DialogSequence { get; set; } = [];

    /// <summary>The cards dealt to a seat in a round. The player's own team is blue.</summary>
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

    /// <summary>The teammate's bot acts only when a dialog lets it.</summary>
    public bool DelayTeammateLogic { get; set; }

    public List<PlaceCardInfo> EnemySummonSequence { get; set; } = [];

    public List<PlaceCardInfo> SecondEnemySummonSequence { get; set; } = [];

    public List<PlaceCardInfo> TeammateSummonSequence { get; set; } = [];

    public List<PlaceCardInfo> PlayerSummonSequence { get; set; } = [];
}
