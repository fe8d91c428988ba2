using System.Globalization;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Quests;
using Kesh.Server.Rewards;

namespace Kesh.Server.Commands.Fights;

/// <summary>
/// Books a battle, which means that it changes the player's data: rating, money, battle pass points, counters and
/// progress in quests.
/// </summary>
internal sealed class FightBooking
{
    private readonly Call _call;
    private readonly Storage _storage;
    private readonly Player _player;
    private readonly RewardGiver _rewards;
    private readonly FightResultType _outcome;

    public FightBooking(Call call, Storage storage)
    {
        _call = call;
        _storage = storage;
        _player = new Player(call.State, storage);
        _rewards = new RewardGiver(_player, storage, call.Now);
        _outcome = (FightResultType)call.Request.GetInt("battleResult");
    }

    private bool IsWon => _outcome == FightResultType.Victory;

    private bool IsLeft => _call.Request.GetBool("isEscaper");

    /// <summary>Books the battle. Returns the result in the form that the game expects.</summary>
    public Amf Book()
    {
        var before = _player.Rating;
        var (score, doubled) = (0, 0);
        switch (_call.Request.GetString("type"))
        {
            case "duel":
                (score, doubled) = BookDuel();
                break;
            case "coop":
                BookCoop();
                break;
            case "adventure" when IsWon && AdventureRuns.FindDifficulty(_storage, _call.Request.GetInt("botId")) is { } difficulty:
                _rewards.Give(difficulty.BonusId);

                // A victory in an adventure also gives money, as much as a won duel in the player's highest league. The
                // map's rewards are added later.
                _rewards.Give(_storage.FindMyLeague(_player)?.WinReward.Money);
                break;
        }

        Count();
        new QuestBook(_player, _storage).Count(new FightDeed(_call.Request, _player, _storage));
        return Describe(_player.Rating - before, score, doubled);
    }

    /// <summary>Returns the result of a battle that doesn't count.</summary>
    public Amf Void() => Describe(ratingDiff: 0, score: 0, doubled: 0);

    private Amf Describe(int ratingDiff, int score, int doubled) => new()
    {
        ["rating"] = _player.Rating,
        ["ratingMax"] = _player.RatingMax,
        ["ratingDiff"] = ratingDiff,
        ["battleScoreDiff"] = score + doubled,
        ["bpScoreDoubler"] = doubled,
        ["bonusLog"] = _rewards.Log,
    };

    private (int Score, int Doubled) BookDuel()
    {
        var fight = _call.Request;
        if (!IsLeft)
        {
            // A duel that the player left doesn't change the strength of their bots. Otherwise leaving duels would be
            // the fastest way to weaker opponents.
            BotStreak.Count(_call.Account, _storage, fight.GetInt("botId"), _outcome);
        }

        var rating = Math.Max(0, LeagueRating.CalcNewRating(
            _storage, _player.Rating, _outcome, fight.GetInt("opponentRating"), fight.GetInt("botId") > 0));
        _call.State["rating"] = rating;
        _call.State["ratingMax"] = Math.Max(_player.RatingMax, rating);

        // Give the same money as the reward window shows. That window uses the league of the new rating, and treats a
        // draw like a victory.
        var league = _storage.FindLeagueByRating(rating);
        var money = _outcome == FightResultType.Defeat ? league?.DefeatReward.Money : league?.WinReward.Money;
        if (!IsLeft && money?.Data.MoneyType is { } currency)
        {
            var given = _player.AddMoney(currency, money.Data.Money, ignoreCap: true, _call.Now);
            new QuestBook(_player, _storage).Count(new MoneyMoved(currency.Code, given));
        }

        if (!IsWon || league == null)
        {
            return (0, 0);
        }

        _rewards.Give(league.WinReward.BonusId);
        return TurnTokensIntoScore(league.WinReward.BattleScore);
    }

    private void BookCoop()
    {
        var league = _storage.FindMyLeague(_player);
        var rounds = Math.Min(_call.Request.GetInt("winRoundCount"), _storage.GameSettings.MaxRoundsCount);
        for (var round = 0; round < rounds; round++)
        {
            _rewards.Give(league?.CoopPvPRoundBonusId);
        }

        if (IsWon)
        {
            _rewards.Give(league?.CoopPvPWinBonusId);
        }
    }

    /// <summary>
    /// Turns tokens into battle pass points after a victory, up to the league's limit. Double tokens can add the same
    /// number of points again.
    /// </summary>
    private (int Score, int Doubled) TurnTokensIntoScore(int most)
    {
        var score = Spend(MoneyId.Token, most);
        var doubled = Spend(MoneyId.DoubleToken, score);
        _player.AddSkill(Skill.BattlePassScores, score + doubled);
        return (score, doubled);

        int Spend(MoneyId currency, int wanted)
        {
            var amount = Math.Min(_player.GetMoney((int)currency), wanted);
            if (amount > 0)
            {
#pragma warning disable RS0030 // This isn't a price that the player has seen.
                _player.SpendMoney((int)currency, amount, _call.Now);
#pragma warning restore RS0030
            }

            return amount;
        }
    }

    private void Count()
    {
        var state = _call.State;
        Add(state, "fightsCount");
        switch (_outcome)
        {
            case FightResultType.Victory:
                Add(state, "winCount");
                Add(state, "winStreak");
                state["defeatStreak"] = 0;
                if (_call.Request.GetInt("winRoundCount") == _call.Request.GetInt("roundsCount"))
                {
                    Add(state, "flawlessFightsCount");
                }

                break;
            case FightResultType.Defeat:
                Add(state, "defeatStreak");
                CountForHelpChest();
                state["winStreak"] = 0;
                break;
        }

        foreach (var card in _player.GetDeck())
        {
            Add(_player.Map("fightUsedCardsInfo"), card.ToString(CultureInfo.InvariantCulture));
        }
    }

    /// <summary>
    /// Counts a lost duel, unless the player left it. After certain numbers of lost duels, the game offers a chest.
    /// </summary>
    private void CountForHelpChest()
    {
        if (_call.Request.GetString("type") == "duel" && !IsLeft)
        {
            var last = _storage.VideoSettings.HelpChestSteps.DefaultIfEmpty().Max();
            var count = _call.State.GetInt("pvpChestHelpCounter");
            _call.State["pvpChestHelpCounter"] = count >= last ? 0 : count + 1;
        }
    }

    private static void Add(Amf counters, string key) => counters[key] = counters.GetInt(key) + 1;
}
