using Kesh.Client.App.Player;
using Kesh.Client.App.Rewards;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>Duels and co-op fights: the result, then the rewards, then home.</summary>
public sealed class FightResultsManager(
    Storage storage, UserInfo userInfo, TutorialManager tutorialManager, Teams teams, BattleSettings battleSettings,
    BattleScreens screens) : IFightResultsManager, IDisposable
{
    private readonly CancellationTokenSource _gone = new();

    /// <summary>In the order in which they are shown; nothing that comes to 0.</summary>
    public static List<RewardInfo> GetDuelRewards(int ratingDiff, int battlePassScoresDiff, int gold)
    {
        var rewards = new List<RewardInfo>();
        if (ratingDiff != 0)
        {
            rewards.Add(new RewardInfo(RewardType.Rating, default, ratingDiff));
        }

        AddMoney(rewards, MoneyId.Token, battlePassScoresDiff);
        AddMoney(rewards, MoneyId.Gold, gold);
        return rewards;
    }

    public void Dispose() => _gone.Cancel();

    public void OnFinish(FightMode fightMode, PlayerBattleFinishData data, Amf reply, Action<bool, PlayerBattleFinishData> finishEnd)
    {
        switch (fightMode)
        {
            case FightMode.Duel:
                FinishDuel(data, new FightResultInfo(reply, storage), End);
                break;
            case FightMode.Coop:
                FinishCoop(data, BonusLogInfo.CreateRewards(reply, storage, "bonusLog"), End);
                break;
            default:
                throw new ArgumentException($"FightMode {fightMode} is not supported in this class.", nameof(fightMode));
        }

        // A scene that goes closes its screens.
        void End()
        {
            if (!_gone.IsCancellationRequested)
            {
                finishEnd(true, data);
            }
        }
    }

    private static void AddMoney(List<RewardInfo> rewards, MoneyId moneyId, int count)
    {
        if (count != 0)
        {
            rewards.Add(new RewardInfo(RewardType.Money, new MoneyInfo(moneyId, count), count));
        }
    }

    private static int GetWinRate(Player player) =>
        (int)Math.Round((double)player.WinsCount / int.Max(1, player.FightsCount) * 100.0);

    private static void CountFight(Player player)
    {
        player.FightsCount++;
        if (player.BattleResult != FightResultType.Defeat)
        {
            player.WinsCount++;
        }
    }

    private void FinishDuel(PlayerBattleFinishData data, FightResultInfo info, Action finishEnd)
    {
        var self = teams.Self;
        var opponent = teams.GetOpponents().OfType<Player>().First();
        var rewards = GetRewards(data.BattleResult, info);
        (self.Rating, self.RatingMax) = (info.Rating, info.RatingMax);
        var context = new FightFinishContext(data.BattleResult, ShowRewards)
        {
            RatingBeforeFight = info.Rating - info.RatingDiff, OpponentRatingBeforeFight = opponent.Rating,
            WinRateBeforeFight = GetWinRate(self), OpponentWinRateBeforeFight = GetWinRate(opponent),
        };
        CountFight(self);
        CountFight(opponent);
        opponent.Rating = LeagueRating.CalcNewRating(
            storage, opponent.Rating, opponent.BattleResult, self.Rating, opponentIsBot: false);
        ShowFinish(ScreenType.FightFinishDuel, context).Forget("#ui# Showing the result");

        void ShowRewards()
        {
            if (rewards.Count == 0)
            {
                finishEnd();
                return;
            }

            Open(ScreenType.FightRewardsDuel, new FightRewardsContext(data.BattleResult, finishEnd)
            {
                VideoChestAdAllowed = self.FightsCount >= storage.VideoSettings.FightsCountForAdv, Rewards = rewards,
                FightResultInfo = info,
            });
        }
    }

    private List<RewardInfo> GetRewards(FightResultType result, FightResultInfo info)
    {
        if (!userInfo.IsHardTutorialComplete && tutorialManager.HideFightRewards)
        {
            return [];
        }

        var league = storage.FindLeagueByRating(info.Rating);
        var money = result == FightResultType.Defeat ? league?.DefeatReward.Money : league?.WinReward.Money;
        var points = (userInfo.IsHardTutorialComplete ? info.BattlePassScoresDiff : 0) - info.DoubleTokens;
        return GetDuelRewards(info.RatingDiff, int.Max(0, points), money?.Data.Money ?? 0);
    }

    private void FinishCoop(PlayerBattleFinishData data, List<RewardInfo> rewards, Action finishEnd) => ShowFinish(
        ScreenType.FightFinish,
        new FightFinishContext(data.BattleResult, () =>
        {
            if (rewards.Count == 0 && userInfo.GetQuestsProgress([]).Count == 0)
            {
                finishEnd();
            }
            else
            {
                Open(ScreenType.FightRewardsCoop, new FightRewardsContext(data.BattleResult, finishEnd) { Rewards = rewards });
            }
        })).Forget("#ui# Showing the result");

    private async Task ShowFinish(ScreenType screen, FightFinishContext context)
    {
        Streams.Raise(UiEvent.CloseAllScreens);
        await Waits.WaitSeconds(battleSettings.FightFinishWindowDelay, _gone.Token);
        screens.Open(screen, context, context.OnAfterClose);
    }

    private void Open(ScreenType screen, FightRewardsContext context)
    {
        // A scene that goes closes its screens.
        if (!_gone.IsCancellationRequested)
        {
            screens.Open(screen, context, context.OnAfterClose);
        }
    }
}
