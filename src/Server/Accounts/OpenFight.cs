using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>
/// The fight that a player has begun. Who starts his game anew in its midst has lost it, unless its result still comes.
/// </summary>
public sealed class OpenFight(Account account, Storage storage)
{
    private const string Key = "fight";

    /// <summary>What the fight brought; it is over then.</summary>
    private const string Result = "result";

    /// <summary>What running away from it has cost.</summary>
    private const string Fine = "fine";

    private static readonly string[] Streaks = ["winStreak", "defeatStreak"];

    private Amf Fight => account.Hidden[Key];

    public void Begin(Amf request) => account.Hidden[Key] = new Amf
    {
        ["type"] = request.GetString("type"),
        ["opponentRating"] = request.GetInt("opponentRating"),
        ["botId"] = request.GetInt("botId"),
    };

    /// <summary>The result of the fight that is over, if no other has begun since: a game may tell it twice.</summary>
    public Amf? FindResult() => account.Hidden.ContainsKey(Key) && Fight.ContainsKey(Result) ? Fight[Result] : null;

    /// <summary>Its own result is about to be booked, in the place of what was booked for running away.</summary>
    public void TakeBackFine()
    {
        if (!account.Hidden.ContainsKey(Key) || !Fight.ContainsKey(Fine))
        {
            return;
        }

        var (state, fine) = (account.State, Fight[Fine]);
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

    public void End(Amf result)
    {
        if (account.Hidden.ContainsKey(Key))
        {
            Fight[Result] = result;
        }
    }

    /// <summary>The game has been started anew. A defeat by running away costs rating and brings nothing.</summary>
    /// <param name="isResultComing">The game has kept it and sends it next.</param>
    public void Settle(bool isResultComing)
    {
        if (!account.Hidden.ContainsKey(Key) || Fight.ContainsKey(Fine))
        {
            return;
        }

        if (Fight.ContainsKey(Result))
        {
            // What comes from now on can't be a second word on that fight.
            account.Hidden.Unset(Key);
        }
        else if (!isResultComing)
        {
            BookDefeat();
        }
    }

    private void BookDefeat()
    {
        var state = account.State;
        var (before, fights) = (state.GetInt("rating"), state.GetInt("fightsCount") + 1);
        var rating = Fight.GetString("type") == "duel"
            ? Math.Max(0, LeagueRating.CalcNewRating(
                storage, before, FightResultType.Defeat, Fight.GetInt("opponentRating"), Fight.GetInt("botId") > 0))
            : before;
        var fine = new Amf { ["rating"] = before - rating, ["fightsCount"] = fights };
        foreach (var streak in Streaks)
        {
            fine[streak] = state.GetInt(streak);
        }

        Fight[Fine] = fine;
        (state["rating"], state["fightsCount"]) = (rating, fights);
        (state["winStreak"], state["defeatStreak"]) = (0, state.GetInt("defeatStreak") + 1);
    }
}
