using Kesh.Content;
using Kesh.Content.Adventure;
using Kesh.Content.Facts;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Modes;

/// <summary>
/// The rules of one way to fight: times, castles, summons, lives, boosts. They look up tables and keep nothing; what
/// changes in a battle is handed in. Rounds count from 0, and a round beyond a table plays by its last row.
/// </summary>
public abstract class FightRules(Storage storage, FightRulesConf conf)
{
    public abstract FightMode FightMode { get; }

    /// <summary>Cards that the hand shows at once.</summary>
    public virtual int BattleShopLimit => Settings.BattleShopLimit;

    /// <summary>Copies of one card that a player may be dealt.</summary>
    public virtual int SameUnitsLimit => Settings.SameUnitsLimit;

    public virtual int FullPlayerLives => Settings.WinRoundsCount;

    /// <summary>
    /// Lives of the opposing side when the battle begins. A scripted fight can have fewer rounds than that: then winning all of them is enough.
    /// </summary>
    public virtual int FullOpponentLives => int.Min(Settings.WinRoundsCount, Tutorial?.Rounds.Count ?? int.MaxValue);

    public int MaxRoundsCount => Tutorial?.Rounds.Count ?? Settings.MaxRoundsCount;

    /// <summary>Mobs that a scripted fight names; otherwise they are drawn.</summary>
    public List<PlaceMobInfo>? MobsData => Tutorial?.Mobs;

    /// <summary>A scripted fight that begins at once, without the reveal.</summary>
    public bool IsSkipIntro => Tutorial is { SkipIntro: true };

    /// <summary>How fast fights run, for their whole length.</summary>
    public FightSpeed Speed
    {
        get
        {
            var boosts = Boosts;
            var (boostTimer, boostFactor) = conf.OverrideBoost ?? (boosts.Timer, boosts.Factor);
            var (finalTimer, finalFactor) = conf.OverrideFinalBoost ?? (boosts.FinalTimer, boosts.FinalFactor);
            return new()
            {
                Factor = conf.SpeedFactor,
                BoostTimer = boostTimer,
                BoostFactor = boostFactor * conf.SpeedFactor,
                FinalBoostTimer = finalTimer,
                FinalBoostFactor = finalFactor * conf.SpeedFactor,
            };
        }
    }

    /// <summary>None where fights that get nowhere go on to their end.</summary>
    public AbortRules? Abort => Settings.EnableAbortSystem ? AbortTimers : null;

    protected Storage Storage => storage;

    protected GameSettings Settings => storage.GameSettings;

    protected TutorialPhaseConf? Tutorial => conf.Tutorial;

    protected FightRulesConf Conf => conf;

    protected virtual (float Timer, float Factor, float FinalTimer, float FinalFactor) Boosts => (
        Settings.BattleBoostTimer, Settings.BattleBoostFactor,
        Settings.BattleFinalBoostTimer, Settings.BattleFinalBoostFactor);

    protected virtual AbortRules AbortTimers =>
        new(Settings.BattleAbortWaitForDamageTimer, Settings.BattleAbortNoUnitsTimer);

    /// <summary>What a bot is called whom nobody has named; none: he draws a name.</summary>
    protected virtual string? BotName => Tutorial is null ? null : storage.GetPhrase("TutorialBotNick");

    /// <summary>What a run has collected; none in any other battle.</summary>
    public IReadOnlyList<(AdventureModifiers Modifier, int Rank)> Modifiers => conf.Modifiers;

    /// <summary>Bots get summons of their own at the end of a round.</summary>
    protected virtual bool HasBotRewards => true;

    /// <summary>The preparation ends when the players say so.</summary>
    protected bool IsPreparationEndless => Tutorial is not null || conf.IsPreparationEndless;

    public static FightRules Create(FightMode mode, Storage storage, FightRulesConf conf) => mode switch
    {
        FightMode.Duel => new DuelRules(storage, conf),
        FightMode.Coop => new CoopRules(storage, conf),
        FightMode.Adventure => new AdventureRules(storage, conf),
        _ => throw new ArgumentOutOfRangeException(nameof(mode), mode, null),
    };

    /// <summary>Seconds that the round's fight lasts.</summary>
    public float GetFightDuration(int round) => TutorialRound(round)?.FightTimer ?? GetRound(round).FightTimer;

    /// <summary>Seconds that the result of a round is shown.</summary>
    public float GetEndRoundPopupDuration(int round) => TutorialRound(round)?.EndRoundPopupLifetime ?? 1f;

    /// <summary>Seconds in which one player places his cards, the last result included.</summary>
    public float GetPickDuration(int round) => IsPreparationEndless
        ? FightSpeed.Endless
        : GetRound(round).PreparationTimer + GetEndRoundPopupDuration(round);

    /// <summary>Seconds of the whole preparation.</summary>
    public virtual float GetPrepareDuration(int round) => GetPickDuration(round);

    /// <summary>Seconds after which the preparation ends, whoever is still at it.</summary>
    public virtual float GetLongestPreparation(int round) => GetPrepareDuration(round);

    /// <summary>Seconds of preparation that the screen counts down.</summary>
    public virtual float GetUiPrepareDuration(int round) =>
        IsPreparationEndless ? FightSpeed.Endless : GetRound(round).PreparationTimer;

    /// <summary>Full hit points of the castle that these players defend together.</summary>
    public virtual int GetCastleHp(int round, bool isOpponent, IReadOnlyList<BattleSeat> players) =>
        TutorialRound(round) is { } scripted
            ? (isOpponent ? scripted.EnemyCastleHp : scripted.PlayerCastleHp)
            : players.Sum(player => (int)(GetLeagueModifier(round, player) * storage.CastleHPForLevel(player.CastleLevel)));

    /// <summary>Seconds in which the opponent's units appear. The round is longer by them.</summary>
    public float GetRevealDuration(int round, IEnumerable<BattleUnit> opponents, bool isPvp) =>
        IsSkipIntro && round == 0 ? 0f : RevealDuration.Get(opponents, isPvp);

    /// <summary>What every player is written down with when the battle starts.</summary>
    public virtual int GetStartRoundSummons(int round, in BattleSeat player) => GetOpponentStartRoundSummons(round, player);

    /// <summary>The cards that a scripted fight deals to a player, and where he places them; none in any other fight.</summary>
    public List<PlaceCardInfo>? GetPlayerSummonSequence(int round, in BattleSeat player) =>
        Tutorial is { Rounds.Count: > 0 } tutorial
            ? tutorial.GetSummonSequence(player.Team == Team.Blue, player.Order, int.Min(round, tutorial.Rounds.Count - 1))
            : null;

    /// <summary>Cards that a player of the own side may place in a round, with those that he has left.</summary>
    public int GetPlayerStartRoundSummons(int round, in BattleSeat player) =>
        GetPlayerSummonSequence(round, player)?.Count ?? GetRound(round).StartSummons + player.Summons;

    public int GetOpponentStartRoundSummons(int round, in BattleSeat player) => GetPlayerSummonSequence(round, player)?.Count
        ?? (FindBotRound(round)?.StartSummons ?? GetLeagueRound(round).StartSummons) + player.Summons;

    /// <summary>Cards that a side gets for the end of a round. A draw counts as a defeat.</summary>
    public int GetFinishRoundSummons(FightResultType result, int round, bool isOpponent)
    {
        if (Tutorial is not null)
        {
            return 0;
        }

        var isWon = result == FightResultType.Victory;
        return isOpponent && HasBotRewards && FindBotRound(round) is { } bot
            ? (isWon ? bot.WinSummons : bot.DefeatSummons)
            : (isWon ? GetRound(round).WinSummons : GetRound(round).DefeatSummons);
    }

    /// <summary>The name that a bot goes by in a battle.</summary>
    /// <param name="nick">The one that the room gave him, if any.</param>
    /// <param name="botId">What kind of bot he is.</param>
    /// <param name="availableNicks">Names that are left in this battle, by kind; a name that is drawn leaves it.</param>
    /// <param name="random">The battle's own generator, which all machines share.</param>
    public string GetBotNick(string? nick, int botId, Dictionary<int, List<string>> availableNicks, FightRandom random)
    {
        if ((string.IsNullOrEmpty(nick) ? BotName : nick) is { } known)
        {
            return known;
        }

        if (!availableNicks.TryGetValue(botId, out var nicks) || nicks.Count == 0)
        {
            availableNicks[botId] = nicks = [.. storage.BotSettings.Nicks];
        }

        if (nicks.Count == 0)
        {
            return "Marauder";
        }

        var drawn = random.Pick(nicks);
        nicks.Remove(drawn);
        return drawn;
    }

    /// <summary>The cells of a half on which a special cell's mob may not stand; rows count from the front.</summary>
    public virtual List<SpecialCells.ConfStruct.PointInfo> GetDisableCells(SpecialCells cell) => cell.Conf.DisableCells1x1;

    /// <summary>Talents that are cast when a fight starts.</summary>
    public virtual IEnumerable<TalentDef> GetModifierTalents(FightContent content) => [];

    protected static T Row<T>(List<T> table, int round) => table[int.Clamp(round, 0, table.Count - 1)];

    protected virtual RoundRules GetRound(int round) => GetLeagueRound(round);

    protected RoundRules GetLeagueRound(int round)
    {
        var row = Row(conf.League.Rounds, round);
        return new(row.StartSummons, row.WinSummons, row.DefeatSummons, row.PreparationTimer, row.FightTimer);
    }

    protected TutorialRoundConf? TutorialRound(int round) => Tutorial is { } tutorial ? Row(tutorial.Rounds, round) : null;

    private Bot.SummonInfo? FindBotRound(int round) =>
        conf.Bot is { } bot && round < bot.RoundRewards.Count ? bot.RoundRewards[round] : null;

    /// <summary>The factor of the league that a player has reached; none for rounds that it doesn't name.</summary>
    private float GetLeagueModifier(int round, in BattleSeat player) =>
        storage.FindLeagueByRating(player.RatingMax) is { } league && round < league.Rounds.Count
            ? league.Rounds[round].CastleHpMod
            : 1f;
}
