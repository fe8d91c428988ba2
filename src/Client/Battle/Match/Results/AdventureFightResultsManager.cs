/*
 * Leads the player from the end of one adventure battle to the next battle or to the end of the
 * run. OnFinish reads the server's reply, adds its rewards to the run's totals and updates both
 * participants, then opens windows in a chain of callbacks: result, rewards, other bonuses, card
 * choice, modifier choice. The chain ends in finishEnd, whose flag tells the caller whether the
 * run continues. The three reward lists persist between calls, so one instance has to handle all
 * battles of a run for the totals to be complete.
 */
using Kesh.Client.Battle.Match.Adventure;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Screens;
using Kesh.Client.Meta.Features.Adventure;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.User;
using Kesh.Client.User.Adventure;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>
/// Shows how each battle of an adventure run has ended: the result, the rewards and, if the player continues the run, a
/// card and a modifier to choose. After a defeat or the last battle, it shows the rewards of the whole run.
/// </summary>
public sealed class AdventureFightResultsManager(
    Storage storage, UserInfo userInfo, Teams teams, AdventureManager adventureManager, BattleContext battleContext,
    StatisticManager stats, ResultScreens screens) : IFightResultsManager
{
    private const int OfferedCards = 3;

    private List<RewardInfo> _rewards = [];
    private List<RewardInfo> _videoAdRewards = [];
    private List<RewardInfo> _treasureMapRewards = [];

    private AdventureModeData Run => userInfo.AdventureMode;

    private int MaxMatches => storage.AdventureSettings.MaxMatches;

    public void OnFinish(FightMode fightMode, PlayerBattleFinishData data, Amf reply, Action<bool, PlayerBattleFinishData> finishEnd)
    {
        var info = new FightResultInfo(reply, storage);
        var rewards = Add(BonusLogInfo.CreateRewards(reply, storage, "bonusLog"), info);
        // Only a victory counts, so a draw ends the run and is shown as a defeat.
        var isWon = data.BattleResult == FightResultType.Victory;
        // With MaxMatches at 10, the battle is the last one once BattleFinishCount is 9 or more.
        var isLast = Run.BattleFinishCount >= MaxMatches - 1;
        if (!isWon || isLast)
        {
            // The run is over, so its totals replace this battle's rewards in the windows. The
            // bonuses in info aren't replaced and still cover this battle only.
            userInfo.IsInMapRun = false;
            (rewards, info.VideoAdRewards, info.TreasureMapRewards) = ([.. _rewards], _videoAdRewards, _treasureMapRewards);
        }

        var shownResult = isWon ? FightResultType.Victory : FightResultType.Defeat;
        // Set by the OnResult callback and read later in GoOn. It stays false, which ends the run,
        // unless the player chooses to continue and another battle remains.
        var goesOn = false;
        var rewardsContext = new FightRewardsContext(shownResult, AfterRewards)
        {
            HasLeft = stats.IsEscaper, StageNumber = Run.BattleFinishCount, StageMax = MaxMatches, TreasureMap = Run.TreasureMap,
            Rewards = rewards, FightResultInfo = info,
            HeartsResurrectAdAllowed = Run.HeartsResurrectCount < storage.AdventureSettings.AdRestoreLifes,
            OnResult = choice => goesOn = choice && !isLast,
        };
        var finish = CountFight(shownResult, info, ShowRewards);
        screens.ShowFinish(ScreenType.FightFinishDuel, finish);

        // The condition for the video chest is evaluated only when this runs, after CountFight has
        // counted the battle: with a threshold of 5, four earlier battles are enough.
        void ShowRewards() => screens.ShowRewards(
            ScreenType.FightRewardsDuel,
            rewardsContext with
            {
                VideoChestAdAllowed = teams.Self.FightsCount >= storage.VideoSettings.FightsCountForAdv
                    && battleContext.FightNumber >= storage.AdventureSettings.AdChestAvailableAfterFights,
            });

        void AfterRewards()
        {
            // The window with the battle's rewards lists only money and battle pass points. Everything else gets a
            // window of its own.
            var things = info.Bonuses.FindAll(
                static bonus => bonus.BonusElementsType is not (Bonus.BonusElementsE.Money or Bonus.BonusElementsE.BattlePassPoints));
            if (things.Count > 0)
            {
                var context = new RewardContext(things, storage) { OnClose = GoOn };
                screens.Open(ScreenType.Reward, context, GoOn);
            }
            else
            {
                GoOn();
            }
        }

        void GoOn()
        {
            // OnResult rules out only the last battle, so isWon is still needed to keep a lost run
            // from continuing.
            if (goesOn && isWon)
            {
                ChooseCard(() => finishEnd(true, data));
            }
            else
            {
                finishEnd(false, data);
            }
        }
    }

    /// <summary>Adds a battle's rewards to those of the whole run. Returns the battle's rewards.</summary>
    private List<RewardInfo> Add(List<RewardInfo> rewards, FightResultInfo info)
    {
        _rewards = RewardOrder.Merge(_rewards, rewards);
        _videoAdRewards = RewardOrder.Merge(_videoAdRewards, info.VideoAdRewards);
        _treasureMapRewards = RewardOrder.Merge(_treasureMapRewards, info.TreasureMapRewards);
        return rewards;
    }

    private FightFinishContext CountFight(FightResultType shownResult, FightResultInfo info, Action onAfterClose)
    {
        var self = teams.Self;
        // There must be at least one opponent, or First throws. If there are two, the one in seat
        // 0 is used.
        var opponent = teams.GetOpponents().OfType<Player>().First();
        // Has to be read before CountFight changes the counts behind WinRate: 5 wins in 10 battles
        // give 50, and one more win makes it 55.
        var (winRate, opponentWinRate) = (self.WinRate, opponent.WinRate);
        (self.Rating, self.RatingMax) = (info.Rating, info.RatingMax);
        self.CountFight();
        opponent.CountFight();
        opponent.Rating = int.Max(0, LeagueRating.CalcNewRating(
            storage, opponent.Rating, opponent.BattleResult, self.Rating, opponentIsBot: false));
        // The player's old rating is found by subtracting the change: 1200 after a gain of 25
        // gives 1175.
        return new FightFinishContext(shownResult, onAfterClose)
        {
            HasLeft = stats.IsEscaper,
            RatingBeforeFight = info.Rating - info.RatingDiff, OpponentRatingBeforeFight = opponent.Rating,
            WinRateBeforeFight = winRate, OpponentWinRateBeforeFight = opponentWinRate,
        };
    }

    private void ChooseCard(Action goOn)
    {
        // All is also true if AvailCards is empty, which leads straight to the modifiers. A
        // missing deck counts as containing no card.
        if (userInfo.AvailCards.All(card => Run.Deck?.Cards.Exists(known => known.CardId == card.CardId) == true))
        {
            // There is no card to choose, because the player's deck already contains all of their cards.
            ChooseModifier(goOn);
            return;
        }

        var context = new PveSelectionWindow.CardsContext(
            () => AdventureManager.GenerateDeck(OfferedCards, [], userInfo.AvailCards, Run.Deck).Cards,
            Run.Deck,
            card => Run.Deck?.Cards.Add(card),
            () => ChooseModifier(goOn));
        screens.Open(ScreenType.PveSelection, context, context.OnAfterClose);
    }

    private void ChooseModifier(Action goOn)
    {
        // The window gets a new list of the current modifiers, so a modifier that is inserted into
        // the run doesn't alter that list. Closing the window leads on to goOn, the last step
        // before the next battle.
        var context = new PveSelectionWindow.ModifiersContext(
            () => adventureManager.GenerateModifiers(onStart: false), [.. Run.Modifiers], Run.InsertModifier, goOn);
        screens.Open(ScreenType.PveSelection, context, context.OnAfterClose);
    }
}
