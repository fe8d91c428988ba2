/*
 * Turns the server's reply to a finished battle into a chain of windows. OnFinish picks the path
 * for the fight mode. FinishDuel and FinishCoop build the contexts, open the result window and
 * pass a local ShowRewards as the step that follows it. ShowRewards opens the second window or,
 * with nothing to show, goes straight to the end callback. Each path has to reach that callback,
 * because it is how control returns to the caller.
 */
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>
/// Shows how a duel or a co-op battle has ended: first the result, then the rewards. Afterwards the player goes home.
/// </summary>
public sealed class FightResultsManager(
    Storage storage, UserInfo userInfo, Teams teams, PlayerManager player, StatisticManager stats, BattleContext battleContext, ResultScreens screens)
    : IFightResultsManager
{
    /// <summary>Returns the rewards that aren't 0.</summary>
    public static List<RewardInfo> GetDuelRewards(int ratingDiff, int battlePassScoresDiff, int gold)
    {
        var rewards = new List<RewardInfo>();
        // A lost rating is kept as a negative count: (-12, 0, 50) gives a rating entry of -12 and
        // 50 gold, but no token entry.
        if (ratingDiff != 0)
        {
            rewards.Add(new RewardInfo(RewardType.Rating, default, ratingDiff));
        }

        AddMoney(rewards, MoneyId.Token, battlePassScoresDiff);
        AddMoney(rewards, MoneyId.Gold, gold);
        return rewards;
    }

    /// <summary>
    /// Whether the player has won a duel only because the opponent, a real player, has left it. Such a duel ends before
    /// its last round, while the opponent still has lives.
    /// </summary>
    public bool HasOpponentLeft(PlayerBattleFinishData data) =>
        data.BattleResult == FightResultType.Victory && player.OpponentLifes.Value > 0
        && data.RoundHistory.Count < battleContext.Rules.MaxRoundsCount
        && teams.GetOpponents().OfType<Player>().Any(static opponent => opponent.PhotonUserId != "");

    public void OnFinish(FightMode fightMode, PlayerBattleFinishData data, Amf reply, Action<bool, PlayerBattleFinishData> finishEnd)
    {
        if (battleContext.IsTutorialFight && stats.IsEscaper)
        {
            // Players who leave a tutorial battle are told that it costs nothing, so don't show them a defeat.
            End();
            return;
        }

        switch (fightMode)
        {
            case FightMode.Duel:
                FinishDuel(data, new FightResultInfo(reply, storage), End);
                break;
            case FightMode.Coop:
                FinishCoop(data, reply, End);
                break;
            default:
                throw new ArgumentException($"FightMode {fightMode} is not supported in this class.", nameof(fightMode));
        }

        // The first argument is true in each case, as neither duels nor co-op battles use it.
        void End() => finishEnd(true, data);
    }

    private static void AddMoney(List<RewardInfo> rewards, MoneyId moneyId, int count)
    {
        if (count != 0)
        {
            rewards.Add(new RewardInfo(RewardType.Money, new MoneyInfo(moneyId, count), count));
        }
    }

    private void FinishDuel(PlayerBattleFinishData data, FightResultInfo info, Action finishEnd)
    {
        var self = teams.Self;
        // A duel needs an opponent of type Player; without one, First throws before a window
        // opens.
        var opponent = teams.GetOpponents().OfType<Player>().First();
        var rewards = GetRewards(data.BattleResult, info);
        (self.Rating, self.RatingMax) = (info.Rating, info.RatingMax);
        // Build this before CountFight and before opponent.Rating is assigned, because the window
        // needs the values from before the fight. The player's own rating is already the new one,
        // so the old one is worked back: 1020 after a gain of 20 gives 1000.
        var context = new FightFinishContext(data.BattleResult, ShowRewards)
        {
            RatingBeforeFight = info.Rating - info.RatingDiff, OpponentRatingBeforeFight = opponent.Rating,
            WinRateBeforeFight = self.WinRate, OpponentWinRateBeforeFight = opponent.WinRate,
            HasLeft = stats.IsEscaper, HasOpponentLeft = HasOpponentLeft(data),
        };
        self.CountFight();
        opponent.CountFight();
        opponent.Rating = LeagueRating.CalcNewRating(
            storage, opponent.Rating, opponent.BattleResult, self.Rating, opponentIsBot: false);
        screens.ShowFinish(ScreenType.FightFinishDuel, context);

        void ShowRewards()
        {
            // Without rewards, no window opens whose closing would call finishEnd, so call it
            // here.
            if (rewards.Count == 0)
            {
                finishEnd();
                return;
            }

            screens.ShowRewards(ScreenType.FightRewardsDuel, new FightRewardsContext(data.BattleResult, finishEnd)
            {
                VideoChestAdAllowed = !stats.IsEscaper && self.FightsCount >= storage.VideoSettings.FightsCountForAdv, Rewards = rewards,
                FightResultInfo = info, HasLeft = stats.IsEscaper,
            });
        }
    }

    private List<RewardInfo> GetRewards(FightResultType result, FightResultInfo info)
    {
        // Use the battle's tutorial phase, because the player may already have reached the next phase.
        if (!userInfo.IsHardTutorialComplete && battleContext.Phase is { HideFightRewards: true })
        {
            return [];
        }

        // The league is the one for the rating after the fight. If none is found, money is null
        // and the gold becomes 0. Any result other than Defeat takes the win reward.
        var league = storage.FindLeagueByRating(info.Rating);
        var money = result == FightResultType.Defeat ? league?.DefeatReward.Money : league?.WinReward.Money;
        // With the tutorial complete, a gain of 30 and DoubleTokens of 10 leave 20 tokens. Before
        // that, the same values give 0 - 10 = -10, which is raised to 0 below, so no token entry
        // is added.
        var points = (userInfo.IsHardTutorialComplete ? info.BattlePassScoresDiff : 0) - info.DoubleTokens;

        // Players who leave early get no gold.
        return [.. GetDuelRewards(info.RatingDiff, int.Max(0, points), stats.IsEscaper ? 0 : money?.Data.Money ?? 0), .. info.Rewards];
    }

    private void FinishCoop(PlayerBattleFinishData data, Amf reply, Action finishEnd)
    {
        // Built before the result window opens, so that both windows show the same HasLeft. Cards
        // keeps only the bonuses that carry a card id.
        var context = new FightRewardsContext(data.BattleResult, finishEnd)
        {
            HasLeft = stats.IsEscaper, Rewards = BonusLogInfo.CreateRewards(reply, storage, "bonusLog"),
            Cards = BonusLogInfo.CreateBonuses(reply["data"], storage, "bonusLog").FindAll(static bonus => bonus.DataAs<Bonus.BonusCard>()?.CardId != null),
        };
        screens.ShowFinish(ScreenType.FightFinish, new FightFinishContext(data.BattleResult, ShowRewards) { HasLeft = context.HasLeft });

        void ShowRewards()
        {
            // Quest progress alone is enough to open the window. It is looked up only after the
            // result window, and only if there are no rewards or cards.
            if (context.Rewards.Count + context.Cards.Count == 0 && userInfo.GetQuestsProgress([]).Count == 0)
            {
                finishEnd();
            }
            else
            {
                screens.ShowRewards(ScreenType.FightRewardsCoop, context);
            }
        }
    }
}
