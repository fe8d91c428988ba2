using System.Security.Cryptography;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;

namespace Kesh.Server.Commands.Fights;

/// <summary>Finding an opponent, and what a fight brings.</summary>
internal sealed class FightCommands(Storage storage)
{
    private const string BattlePassScores = "BATLLE_PASS_SCORES";

    /// <summary>The player's own seat is Blue. Ids below those of players are seats of bots.</summary>
    private const int BotSeat = 2;

    public void Register(CommandTable table)
    {
        table.Add("matchingStart", StartMatching);
        table.Add("fightFinish", Finish);
    }

    /// <summary>A seat with a bot makes the game play the duel by itself: nobody else is needed.</summary>
    private void StartMatching(Call call)
    {
        var bot = FindBot(call);
        var players = new Amf
        {
            ["1"] = new Amf { ["uid"] = (int)call.Account.Uid, ["teamId"] = 1, ["order"] = 0 },
            ["2"] = new Amf { ["uid"] = BotSeat, ["teamId"] = 2, ["order"] = 0, ["botId"] = bot },
        };
        call.PushAfterwards("matchingSuccess", new Amf
        {
            ["roomId"] = $"duel-{call.Account.Uid}-{call.Now.ToUnixTimeMilliseconds()}",
            ["region"] = "local",
            ["seed"] = RandomNumberGenerator.GetInt32(1, int.MaxValue),
            ["players"] = players,
        });
    }

    private int FindBot(Call call)
    {
        var player = new Player(call.State, storage);
        var level = call.State.GetInt("botLevel");
        var bots = storage.FindMyLeague(player)?.Bots;
        var entry = bots?.Find(bot => bot.BotLevel?.Id == level) ?? bots?.FirstOrDefault();
        return entry?.Bot?.Id ?? call.State.GetInt("botId");
    }

    private void Finish(Call call)
    {
        // A result that was kept on the device comes again under another number after a restart.
        var fingerprint = ResultFingerprint.Of(call.Request);
        if (call.Account.Hidden.GetString("lastFight") == fingerprint)
        {
            Report(call, call.Account.Hidden["lastFightResult"]);
            return;
        }

        var fight = call.Request;
        var outcome = (FightResultType)fight.GetInt("battleResult");
        var isDuel = fight.GetString("type") == "duel";
        var result = isDuel ? BookDuel(call, outcome) : BookOther(call);
        Count(call.State, outcome, fight);
        call.Account.Hidden["lastFight"] = fingerprint;
        call.Account.Hidden["lastFightResult"] = result;
        Report(call, result);
    }

    private Amf BookDuel(Call call, FightResultType outcome)
    {
        var player = new Player(call.State, storage);
        var league = storage.FindMyLeague(player);
        var isBot = call.Request.GetInt("botId") > 0;
        var before = player.Rating;
        var after = Math.Max(0, LeagueRating.CalcNewRating(
            storage, before, outcome, call.Request.GetInt("opponentRating"), isBot));
        call.State["rating"] = after;
        call.State["ratingMax"] = Math.Max(player.RatingMax, after);

        // The reward screen takes the gold from the league too: a draw pays like a victory.
        var money = outcome == FightResultType.Defeat ? league?.DefeatReward.Money : league?.WinReward.Money;
        if (money?.Data.MoneyType is { } currency)
        {
            player.SetMoney(currency.Code, player.GetMoney(currency.Code) + money.Data.Money);
        }

        var score = outcome == FightResultType.Victory ? ScoreFromTokens(player, league, call.Now) : 0;
        return new Amf
        {
            ["rating"] = after,
            ["ratingMax"] = player.RatingMax,
            ["ratingDiff"] = after - before,
            ["battleScoreDiff"] = score,
            ["bpScoreDoubler"] = 0,
        };
    }

    private Amf BookOther(Call call) => new()
    {
        ["rating"] = call.State.GetInt("rating"),
        ["ratingMax"] = call.State.GetInt("ratingMax"),
        ["ratingDiff"] = 0,
        ["battleScoreDiff"] = 0,
        ["bpScoreDoubler"] = 0,
    };

    /// <summary>A victory turns tokens into points for the season's pass, as many as the league allows.</summary>
    private int ScoreFromTokens(Player player, Leagues? league, DateTimeOffset now)
    {
        var score = Math.Min(player.GetMoney((int)MoneyId.Token), league?.WinReward.BattleScore ?? 0);
        if (score > 0)
        {
            player.SpendMoney((int)MoneyId.Token, score, now);
            player.AddSkill(BattlePassScores, score);
        }

        return score;
    }

    private static void Count(Amf state, FightResultType outcome, Amf fight)
    {
        Add("fightsCount", 1);
        switch (outcome)
        {
            case FightResultType.Victory:
                Add("winCount", 1);
                Add("winStreak", 1);
                state["defeatStreak"] = 0;
                if (fight.GetInt("winRoundCount") == fight.GetInt("roundsCount"))
                {
                    Add("flawlessFightsCount", 1);
                }

                break;
            case FightResultType.Defeat:
                Add("defeatStreak", 1);
                state["winStreak"] = 0;
                break;
        }

        void Add(string counter, int count) => state[counter] = state.GetInt(counter) + count;
    }

    /// <summary>The reward screens only show what was won: the snapshot before them is what the player gets.</summary>
    private static void Report(Call call, Amf result)
    {
        call.Tell(
            "fightsCount", "winCount", "winStreak", "defeatStreak", "flawlessFightsCount",
            "rating", "ratingMax", "money", "regeneration", "skills");
        call.Push("fightResult", result);
    }
}
