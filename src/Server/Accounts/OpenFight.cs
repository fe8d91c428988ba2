using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>
/// A battle that a player has started. If they restart the game before its end, the battle usually counts as lost until
/// its result arrives.
/// </summary>
/// <remarks>
/// A game without a connection may report a result after the next battle has started, or after the player has fought
/// several battles on another device. So two battles are remembered: the latest, and the last one before it that still
/// waits for its result or, if there is none, the previous one. A result belongs to the latest battle that it matches.
/// </remarks>
public sealed class OpenFight
{
    private const string Latest = "fight";
    private const string Earlier = "earlierFight";

    /// <summary>
    /// Key for the result. It is set when the server has handled the end of the battle, even if the battle didn't
    /// count.
    /// </summary>
    private const string ResultKey = "result";

    /// <summary>Key for what the player lost by leaving the battle.</summary>
    private const string Fine = "fine";

    /// <summary>
    /// Key that marks a battle during which the server stopped. From then on, a missing result isn't counted as a
    /// defeat.
    /// </summary>
    private const string IsVoid = "isVoid";

    /// <summary>Key that marks a duel whose result says that the player left it.</summary>
    private const string IsLeft = "isLeft";

    /// <summary>Key that marks a co-op battle after a video has doubled some of its rewards.</summary>
    private const string IsDoubled = "isDoubled";

    /// <summary>Key for the number of the adventure run to which the battle belongs.</summary>
    private const string Run = "run";

    /// <summary>
    /// Key for the id of the treasure map that was in use when the battle started; 0 if there was none.
    /// </summary>
    private const string Map = "map";

    /// <summary>
    /// Key that marks a lesson: a newcomer's battle against a bot, which they can leave without losing anything.
    /// </summary>
    private const string Lesson = "isLesson";

    /// <summary>Key for the number of lessons that the player has finished.</summary>
    private const string Lessons = "lessons";

    private static readonly string[] Streaks = ["winStreak", "defeatStreak"];

    /// <summary>
    /// Keys of the values that identify the opponent. The ratings are among them because, in duels, the same bot
    /// usually has another rating when it appears again.
    /// </summary>
    private static readonly string[] Opponent = ["botId", "opponentUid", "opponentRating", "opponentRatingMax"];

    private readonly Account _account;
    private readonly Storage _storage;
    private readonly string _key;

    private OpenFight(Account account, Storage storage, string key) => (_account, _storage, _key) = (account, storage, key);

    /// <summary>
    /// The result if the server has already handled the end of the battle; otherwise null. A game may report a result
    /// twice.
    /// </summary>
    public Amf? Result => Fight.ContainsKey(ResultKey) ? Fight[ResultKey] : null;

    public bool IsLesson => Fight.ContainsKey(Lesson);

    /// <summary>The adventure run in which the battle started; null if it isn't known.</summary>
    public AdventureRun? AdventureRun => Fight.ContainsKey(Run) ? new AdventureRun(Fight.GetInt(Run), Fight.GetInt(Map)) : null;

    private Amf Fight => _account.Hidden[_key];

    /// <summary>
    /// Starts a battle. If the previous one has no result yet, for example because the connection broke, it usually
    /// counts as lost.
    /// </summary>
    public static void Begin(Account account, Storage storage, Amf request)
    {
        if (account.Hidden.ContainsKey(Latest))
        {
            FineForLeaving(account, storage);

            // A battle that was abandoned never gets a result. It must not keep its place for ever, so another battle
            // without a result replaces it.
            if (!IsWaiting(account, Earlier) || IsWaiting(account, Latest))
            {
                account.Hidden[Earlier] = account.Hidden[Latest];
            }
        }

        var fight = new Amf { ["type"] = request.GetString("type") };
        foreach (var key in Opponent)
        {
            fight[key] = request.GetInt(key);
        }

        // Don't trust the phase that the game reports: there can't be more lessons than tutorial phases.
        var phases = storage.BattlePassSettings.MinTutorialPhaseIndex;
        if (account.State.GetInt("tutorialPhaseIndex") < phases && account.Hidden.GetInt(Lessons) < phases
            && fight.GetInt("botId") > 0 && fight.GetInt("opponentUid") == 0)
        {
            fight[Lesson] = 1;
        }

        account.Hidden[Latest] = fight;
    }

    /// <summary>Remembers to which adventure run the latest battle belongs.</summary>
    public static void Join(Account account, AdventureRun run) =>
        (account.Hidden[Latest][Run], account.Hidden[Latest][Map]) = (run.Number, run.Map);

    /// <summary>Returns the battle to which a result belongs; null if the server doesn't know that battle.</summary>
    public static OpenFight? Find(Account account, Storage storage, Amf result)
    {
        foreach (var key in (string[])[Latest, Earlier])
        {
            if (account.Hidden.ContainsKey(key) && IsOf(account.Hidden[key], result))
            {
                return new OpenFight(account, storage, key);
            }
        }

        return null;
    }

    /// <summary>
    /// Returns the latest battle's rewards, and marks them as doubled because the player gets some of them again for a
    /// video. Returns null if they have already been doubled, or if it wasn't a finished co-op battle.
    /// </summary>
    public static Amf? TakeCoopRewards(Account account)
    {
        if (!account.Hidden.ContainsKey(Latest) || account.Hidden[Latest] is not { } fight || fight.GetString("type") != "coop"
            || !fight.ContainsKey(ResultKey) || fight.ContainsKey(IsDoubled))
        {
            return null;
        }

        fight[IsDoubled] = 1;
        return fight[ResultKey]["bonusLog"];
    }

    /// <summary>
    /// Whether the player's latest battle still needs a result. Battles that were left or interrupted by a restart of
    /// the server don't count.
    /// </summary>
    public static bool IsRunning(Account account) =>
        IsWaiting(account, Latest) && !account.Hidden[Latest].ContainsKey(Fine) && !account.Hidden[Latest].ContainsKey(IsVoid);

    /// <summary>Whether the result of the player's latest battle says that they left a duel.</summary>
    public static bool WasLeft(Account account) => account.Hidden.ContainsKey(Latest) && account.Hidden[Latest].ContainsKey(IsLeft);

    /// <summary>Returns how many battles the player has played, without the lessons.</summary>
    public static int CountOwn(Account account) => account.State.GetInt("fightsCount") - account.Hidden.GetInt(Lessons);

    /// <summary>
    /// Called after the server has restarted. Keeps the player's latest battle from being counted as lost, if it has no
    /// result yet and may have needed a room of the previous server.
    /// </summary>
    /// <param name="hasGameLived">
    /// Whether the player's game is known to have kept running while the server restarted. If not, a co-op battle still
    /// counts as left, because the player may have closed the game.
    /// </param>
    public static void Forgive(Account account, bool hasGameLived)
    {
        if (account.Hidden.ContainsKey(Latest) && account.Hidden[Latest] is { } fight && !fight.ContainsKey(ResultKey)
            && ((fight.GetString("type") == "duel" && fight.GetInt("botId") == 0) || (fight.GetString("type") == "coop" && hasGameLived)))
        {
            fight[IsVoid] = 1;
        }
    }

    /// <summary>
    /// Called when the game has been loaded, but not after a lost connection. If the player left a battle that counts
    /// and its result isn't coming, they get a defeat without rewards. In a duel they also lose rating.
    /// </summary>
    /// <param name="isResultComing">
    /// Whether the game has saved commands that it will send next. Usually one of them is the battle's result.
    /// </param>
    /// <returns>
    /// The rating that the player has just lost by leaving a duel, which may be 0, or the fact that they have left a
    /// co-op battle; null if no such defeat was counted.
    /// </returns>
    public static Amf? Settle(Account account, Storage storage, bool isResultComing)
    {
        foreach (var key in (string[])[Latest, Earlier])
        {
            if (account.Hidden.ContainsKey(key) && account.Hidden[key].ContainsKey(ResultKey))
            {
                // Forget this battle, because the server has already handled its result. Results that arrive from now
                // on belong to other battles.
                account.Hidden.Unset(key);
            }
        }

        return isResultComing || !account.Hidden.ContainsKey(Latest) || FineForLeaving(account, storage) is not { } fine ? null
            : account.Hidden[Latest].GetString("type") switch
            {
                "duel" => new Amf { ["rating"] = fine.GetInt("rating") },
                "coop" => new Amf { ["rating"] = 0, ["isCoop"] = 1 },
                _ => null,
            };
    }

    /// <summary>
    /// Undoes the defeat that was counted for leaving the battle. Called when the battle's real result has arrived.
    /// </summary>
    public void TakeBackFine()
    {
        if (!Fight.ContainsKey(Fine))
        {
            return;
        }

        var (state, fine) = (_account.State, Fight[Fine]);
        state["rating"] = state.GetInt("rating") + fine.GetInt("rating");
        if (state.GetInt("fightsCount") == fine.GetInt("fightsCount"))
        {
            foreach (var streak in Streaks)
            {
                state[streak] = fine.GetInt(streak);
            }
        }

        state["fightsCount"] = state.GetInt("fightsCount") - 1;
        Fight.Unset(Fine);
    }

    /// <param name="isLeft">Whether the player left before the end.</param>
    public void End(Amf result, bool isLeft)
    {
        Fight[ResultKey] = result;
        if (isLeft && Fight.GetString("type") == "duel")
        {
            Fight[IsLeft] = 1;
        }

        if (IsLesson && !isLeft)
        {
            _account.Hidden[Lessons] = _account.Hidden.GetInt(Lessons) + 1;
        }
    }

    /// <summary>Whether the battle exists and its result hasn't arrived yet.</summary>
    private static bool IsWaiting(Account account, string key) =>
        account.Hidden.ContainsKey(key) && !account.Hidden[key].ContainsKey(ResultKey);

    private static Amf? FineForLeaving(Account account, Storage storage)
    {
        var fight = new OpenFight(account, storage, Latest);
        return fight.Result == null && !fight.Fight.ContainsKey(Fine) && !fight.Fight.ContainsKey(IsVoid) && !fight.IsLesson
            ? fight.BookDefeat() : null;
    }

    /// <summary>
    /// Whether the result belongs to the battle. In co-op battles the opponents aren't compared, because the game
    /// doesn't report them at the start.
    /// </summary>
    private static bool IsOf(Amf fight, Amf result) =>
        fight.GetString("type") == result.GetString("type")
        && (fight.GetString("type") == "coop" || Array.TrueForAll(Opponent, key => fight.GetInt(key) == result.GetInt(key)));

    private Amf BookDefeat()
    {
        var state = _account.State;
        var (before, fights) = (state.GetInt("rating"), state.GetInt("fightsCount") + 1);
        var rating = Fight.GetString("type") == "duel"
            ? Math.Max(0, LeagueRating.CalcNewRating(
                _storage, before, FightResultType.Defeat, Fight.GetInt("opponentRating"), Fight.GetInt("botId") > 0))
            : before;
        var fine = new Amf { ["rating"] = before - rating, ["fightsCount"] = fights };
        foreach (var streak in Streaks)
        {
            fine[streak] = state.GetInt(streak);
        }

        Fight[Fine] = fine;
        (state["rating"], state["fightsCount"]) = (rating, fights);
        (state["winStreak"], state["defeatStreak"]) = (0, state.GetInt("defeatStreak") + 1);
        return fine;
    }
}

/// <param name="Number">Number of the run, counted for each player.</param>
/// <param name="Map">Id of the treasure map that the run uses at the moment; 0 if there is none.</param>
public readonly record struct AdventureRun(int Number, int Map);
