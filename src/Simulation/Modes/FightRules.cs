using Kesh.Content;
using Kesh.Content.Adventure;
using Kesh.Content.Facts;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Modes;

/// <summary>
/// The rules of one fight mode, such as times, castles, lives and boosts. They keep no state of the battle. Rounds
/// count from 0, and rounds beyond the end of a table usually use its last row.
/// </summary>
public abstract class FightRules(Storage storage, FightRulesConf conf)
{
    public abstract FightMode FightMode { get; }

    /// <summary>Maximum number of cards that the hand shows at once.</summary>
    public virtual int BattleShopLimit => Settings.BattleShopLimit;

    /// <summary>
    /// Maximum number of copies of one card in this mode. It has no effect, because dealing cards uses
    /// <see cref="GameSettings.SameUnitsLimit"/> in all modes.
    /// </summary>
    public virtual int SameUnitsLimit => Settings.SameUnitsLimit;

    public virtual int FullPlayerLives => Settings.WinRoundsCount;

    /// <summary>
    /// Lives of the opposing side at the start of the battle. A tutorial fight has at most as many lives as rounds, so
    /// that winning all rounds leaves none.
    /// </summary>
    public virtual int FullOpponentLives => int.Min(Settings.WinRoundsCount, Tutorial?.Rounds.Count ?? int.MaxValue);

    public int MaxRoundsCount => Tutorial?.Rounds.Count ?? Settings.MaxRoundsCount;

    /// <summary>Mobs that a tutorial fight defines; null if mobs are chosen at random.</summary>
    public List<PlaceMobInfo>? MobsData => Tutorial?.Mobs;

    /// <summary>
    /// Whether this is a tutorial fight that skips the intro and the first reveal of the opponent's units.
    /// </summary>
    public bool IsSkipIntro => Tutorial is { SkipIntro: true };

    /// <summary>Speed of the fights over time.</summary>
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

    /// <summary>When to abort a fight that makes no progress; null if fights are never aborted.</summary>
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

    /// <summary>Name for a bot that has no name in the room's data; null if the bot gets a random name.</summary>
    protected virtual string? BotName => Tutorial is null ? null : storage.GetPhrase("TutorialBotNick");

    /// <summary>Modifiers that an adventure run has collected. Empty in other battles.</summary>
    public IReadOnlyList<(AdventureModifiers Modifier, int Rank)> Modifiers => conf.Modifiers;

    /// <summary>
    /// Whether the bot's record can set how many cards the bot gets at the end of a round. Otherwise, the bot gets as
    /// many as a player.
    /// </summary>
    protected virtual bool HasBotRewards => true;

    /// <summary>Whether a tutorial or a developer's setting removes the time limit of the preparation.</summary>
    protected bool IsPreparationEndless => Tutorial is not null || conf.IsPreparationEndless;

    public static FightRules Create(FightMode mode, Storage storage, FightRulesConf conf) => mode switch
    {
        FightMode.Duel => new DuelRules(storage, conf),
        FightMode.Coop => new CoopRules(storage, conf),
        FightMode.Adventure => new AdventureRules(storage, conf),
        _ => throw new ArgumentOutOfRangeException(nameof(mode), mode, null),
    };

    /// <summary>Returns the maximum length of the round's fight, in seconds.</summary>
    public float GetFightDuration(int round) => TutorialRound(round)?.FightTimer ?? GetRound(round).FightTimer;

    /// <summary>
    /// Returns how long the previous round's result covers the timer at the start of a preparation, in seconds.
    /// </summary>
    public float GetEndRoundPopupDuration(int round) => TutorialRound(round)?.EndRoundPopupLifetime ?? 1f;

    /// <summary>
    /// Returns the preparation time from the table of rounds plus <see cref="GetEndRoundPopupDuration"/>, in seconds.
    /// </summary>
    public float GetPickDuration(int round) => IsPreparationEndless
        ? FightSpeed.Endless
        : GetRound(round).PreparationTimer + GetEndRoundPopupDuration(round);

    /// <summary>
    /// Returns the maximum time in which one player places cards, in seconds. In a duel, this is the whole preparation.
    /// In a co-op battle, it is one partner's turn.
    /// </summary>
    public virtual float GetPrepareDuration(int round) => GetPickDuration(round);

    /// <summary>
    /// Returns the maximum length of the whole preparation, in seconds. After this time, the preparation ends even if
    /// players are still placing cards.
    /// </summary>
    public virtual float GetLongestPreparation(int round) => GetPrepareDuration(round);

    /// <summary>
    /// Returns the time that the battle's window counts down while a player places cards, in seconds.
    /// </summary>
    public virtual float GetUiPrepareDuration(int round) =>
        IsPreparationEndless ? FightSpeed.Endless : GetRound(round).PreparationTimer;

    /// <summary>Returns the full hit points of the castle that these players defend together.</summary>
    public virtual int GetCastleHp(int round, bool isOpponent, IReadOnlyList<BattleSeat> players) =>
        TutorialRound(round) is { } scripted
            ? (isOpponent ? scripted.EnemyCastleHp : scripted.PlayerCastleHp)
            : players.Sum(player => (int)(GetLeagueModifier(round, player) * storage.CastleHPForLevel(player.CastleLevel)));

    /// <summary>
    /// Returns the length of the reveal of the opponent's units, in seconds. It is added to the length of the round.
    /// </summary>
    public float GetRevealDuration(int round, IEnumerable<BattleUnit> opponents, bool isPvp) =>
        IsSkipIntro && round == 0 ? 0f : RevealDuration.Get(opponents, isPvp);

    /// <summary>Returns how many cards an opponent may place in a round, in any mode.</summary>
    public virtual int GetStartRoundSummons(int round, in BattleSeat player) => GetOpponentStartRoundSummons(round, player);

    /// <summary>
    /// Returns the cards that a tutorial fight deals to a player; null in other fights. A card may come with a
    /// suggested cell.
    /// </summary>
    public List<PlaceCardInfo>? GetPlayerSummonSequence(int round, in BattleSeat player) =>
        Tutorial is { Rounds.Count: > 0 } tutorial
            ? tutorial.GetSummonSequence(player.Team == Team.Blue, player.Order, int.Min(round, tutorial.Rounds.Count - 1))
            : null;

    /// <summary>
    /// Returns how many cards a player may place in a round. Outside tutorial fights, this includes cards left from
    /// earlier rounds. For an opponent, use <see cref="GetStartRoundSummons"/>.
    /// </summary>
    public int GetPlayerStartRoundSummons(int round, in BattleSeat player) =>
        GetPlayerSummonSequence(round, player)?.Count ?? GetRound(round).StartSummons + player.Summons;

    public int GetOpponentStartRoundSummons(int round, in BattleSeat player) => GetPlayerSummonSequence(round, player)?.Count
        ?? (FindBotRound(round)?.StartSummons ?? GetLeagueRound(round).StartSummons) + player.Summons;

    /// <summary>
    /// Returns how many cards each player of a side gets at the end of a round. A draw counts as a defeat.
    /// </summary>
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

    /// <summary>Returns a bot's name for a battle.</summary>
    /// <param name="nick">Name of the bot in the room's data; null or empty if it has none.</param>
    /// <param name="botId">Id of the bot's record.</param>
    /// <param name="availableNicks">Names that are still unused, by bot id. A name that is drawn is removed.</param>
    /// <param name="random">The battle's random generator, which draws the same numbers on all machines.</param>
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

    /// <summary>
    /// Returns the cells of a half on which the special cell's mob may not stand. Row 0 is the front row, beside the
    /// other half.
    /// </summary>
    public virtual List<SpecialCells.ConfStruct.PointInfo> GetDisableCells(SpecialCells cell) => cell.Conf.DisableCells1x1;

    /// <summary>Returns the talents of the battle's modifiers, which are cast when a fight starts.</summary>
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

    /// <summary>
    /// Returns the factor for the castle's hit points in the league that a player has reached; 1 for rounds that the
    /// league doesn't list.
    /// </summary>
    private float GetLeagueModifier(int round, in BattleSeat player) =>
        storage.FindLeagueByRating(player.RatingMax) is { } league && round < league.Rounds.Count
            ? league.Rounds[round].CastleHpMod
            : 1f;
}
