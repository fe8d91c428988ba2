using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>
/// A fight that a player has begun. Who starts his game anew in its midst has lost it, unless its result still comes.
/// One that our own end has broken off is void.
/// </summary>
/// <remarks>
/// A game that had lost us may tell a result when the next fight has begun already. So we remember two fights, and a result
/// belongs to the one with the same opponent.
/// </remarks>
public sealed class OpenFight
{
    private const string Latest = "fight";
    private const string Earlier = "earlierFight";

    /// <summary>What the fight brought; it is over then.</summary>
    private const string ResultKey = "result";

    /// <summary>What running away from it has cost.</summary>
    private const string Fine = "fine";

    /// <summary>We have left its players alone with it.</summary>
    private const string IsVoid = "isVoid";

    /// <summary>The player has run away from this duel.</summary>
    private const string IsLeft = "isLeft";

    /// <summary>A video has doubled it.</summary>
    private const string IsDoubled = "isDoubled";

    /// <summary>Fought by a newcomer against a bot: leaving it costs nothing.</summary>
    private const string Lesson = "isLesson";

    /// <summary>How many lessons the player has fought to their end.</summary>
    private const string Lessons = "lessons";

    private static readonly string[] Streaks = ["winStreak", "defeatStreak"];

    /// <summary>Ratings differ nearly always, even if it is the same bot again.</summary>
    private static readonly string[] Opponent = ["botId", "opponentUid", "opponentRating", "opponentRatingMax"];

    private readonly Account _account;
    private readonly Storage _storage;
    private readonly string _key;

    private OpenFight(Account account, Storage storage, string key) => (_account, _storage, _key) = (account, storage, key);

    /// <summary>What it brought, if its result has come before: a game may tell it twice.</summary>
    public Amf? Result => Fight.ContainsKey(ResultKey) ? Fight[ResultKey] : null;

    public bool IsLesson => Fight.ContainsKey(Lesson);

    private Amf Fight => _account.Hidden[_key];

    /// <summary>Who goes on to another fight has lost the one that he left without a result, as when the network parted him from it.</summary>
    public static void Begin(Account account, Storage storage, Amf request)
    {
        if (account.Hidden.ContainsKey(Latest))
        {
            FineForLeaving(account, storage);
            account.Hidden[Earlier] = account.Hidden[Latest];
        }

        var fight = new Amf { ["type"] = request.GetString("type") };
        foreach (var key in Opponent)
        {
            fight[key] = request.GetInt(key);
        }

        // There are no more lessons than phases, whatever the game says of its own.
        var phases = storage.BattlePassSettings.MinTutorialPhaseIndex;
        if (account.State.GetInt("tutorialPhaseIndex") < phases && account.Hidden.GetInt(Lessons) < phases
            && fight.GetInt("botId") > 0 && fight.GetInt("opponentUid") == 0)
        {
            fight[Lesson] = 1;
        }

        account.Hidden[Latest] = fight;
    }

    /// <summary>The fight that this is the result of, if we know of it.</summary>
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

    /// <summary>What the last fight has brought if it was a co-op one, for the video that pays it again. None the second time.</summary>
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

    /// <summary>Whether the player has run away from his last fight, a duel: nobody comforts him then.</summary>
    public static bool WasLeft(Account account) => account.Hidden.ContainsKey(Latest) && account.Hidden[Latest].ContainsKey(IsLeft);

    /// <summary>The fights that the player has finished on his own, without being led by the hand.</summary>
    public static int CountOwn(Account account) => account.State.GetInt("fightsCount") - account.Hidden.GetInt(Lessons);

    /// <summary>A server has started: whoever fought in a room of the last one then couldn't go on.</summary>
    /// <param name="account">The player's.</param>
    /// <param name="hasGameLived">
    /// His game is still the same. Who closes his own game and the server within it has left a co-op fight, be it with bots.
    /// </param>
    public static void Forgive(Account account, bool hasGameLived)
    {
        if (account.Hidden.ContainsKey(Latest) && account.Hidden[Latest] is { } fight && !fight.ContainsKey(ResultKey)
            && ((fight.GetString("type") == "duel" && fight.GetInt("botId") == 0) || (fight.GetString("type") == "coop" && hasGameLived)))
        {
            fight[IsVoid] = 1;
        }
    }

    /// <summary>The game has been started anew. A defeat by running away costs rating and brings nothing.</summary>
    /// <param name="account">The player's.</param>
    /// <param name="storage">The content.</param>
    /// <param name="isResultComing">The game has kept it and sends it next.</param>
    /// <returns>What a duel has cost that was lost just now; null if none was.</returns>
    public static Amf? Settle(Account account, Storage storage, bool isResultComing)
    {
        foreach (var key in (string[])[Latest, Earlier])
        {
            if (account.Hidden.ContainsKey(key) && account.Hidden[key].ContainsKey(ResultKey))
            {
                // What comes from now on can't be a second word on that fight.
                account.Hidden.Unset(key);
            }
        }

        return !isResultComing && account.Hidden.ContainsKey(Latest) && FineForLeaving(account, storage) is { } fine
            && account.Hidden[Latest].GetString("type") == "duel"
            ? new Amf { ["rating"] = fine.GetInt("rating") }
            : null;
    }

    /// <summary>Its own result is about to be booked, in the place of what was booked for running away.</summary>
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

    /// <param name="result">What it brought.</param>
    /// <param name="isLeft">The player didn't stay until its end.</param>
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

    private static Amf? FineForLeaving(Account account, Storage storage)
    {
        var fight = new OpenFight(account, storage, Latest);
        return fight.Result == null && !fight.Fight.ContainsKey(Fine) && !fight.Fight.ContainsKey(IsVoid) && !fight.IsLesson
            ? fight.BookDefeat() : null;
    }

    /// <summary>Of a co-op fight nobody says at its start who the opponents are.</summary>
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
