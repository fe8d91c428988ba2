using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Rewards;
using Kesh.Core.Time;
using Kesh.Runtime;
using static Kesh.Content.Economy.Bonus;

namespace Kesh.Client.Meta.Rewards;

/// <content>
/// The page with all rewards, and the pages with what the player got instead of cards that they couldn't use.
/// </content>
public sealed partial class RewardWindow
{
    private const int TopRowCapacity = 3;
    private const int CompensationsOnPage = 4;

    /// <summary>Time between two rewards that appear, in seconds.</summary>
    private const float ResultRewardShowDelay = 0.25f;
    private const float ResultRewardItemAnimTime = 0.15f;

    /// <summary>Currencies whose icons burst out but don't fly to the top bar.</summary>
    private static readonly CurrencyType[] InPlace =
        [CurrencyType.Keys, CurrencyType.Token, CurrencyType.EventPoints, CurrencyType.DoubleToken];

    /// <summary>
    /// The rewards that appear one after the other. Empty when a click has shown all of them at once.
    /// </summary>
    private readonly List<ReferenceView> _phase3RewardsView = [];
    private double _phase3Time;

    private void ConfigureResults()
    {
        _isLocked = false;
        _currentState = State.Phase3;
        _phase3Time = loop.Clock.RealTime;
        _phase3RewardsView.Clear();
        ScreenType.InfoBubble.Close();
        if (_context.Bonuses.Count < 2)
        {
            ShowCompensationPhase();
            return;
        }

        _context.SortByBonusType(isMoneyFirst: true);
        var isOneRow = _context.Bonuses.Count <= TopRowCapacity &&
            (!_hasCurrencies || _context.Bonuses.TrueForAll(static entry => entry.BonusElementsType == BonusElementsE.Money));
        SetState(isOneRow ? StateRole.SingleLine : StateRole.DoubleLine);
        SetState(StateRole.Results);
        var (top, bottom) = (GetContainer(ContainerRole.Top)!, GetContainer(ContainerRole.Bottom)!);
        top.Clear();
        bottom.Clear();
        var onTop = 0;
        foreach (var entry in _context.Bonuses)
        {
            var isOnTop = onTop < TopRowCapacity && (!_hasCurrencies || entry.BonusElementsType == BonusElementsE.Money);
            onTop += isOnTop ? 1 : 0;
            var view = (isOnTop ? top : bottom).AddReferenceView();
            var delay = _phase3RewardsView.Count * ResultRewardShowDelay;
            view.DelayIcons(delay);
            ConfigureResultItem(view, entry);
            _phase3RewardsView.Add(view);
            ShowLater(view, delay).Forget("#ui# Showing a reward");
        }
    }

    private async Task ShowLater(ReferenceView view, float seconds)
    {
        await Waits.WaitSeconds(seconds, Closed);
        if (!view.IsDestroyed && _phase3RewardsView.Contains(view))
        {
            await view.SetState(StateRole.Show);
        }
    }

    /// <summary>Shows the remaining rewards at once. Returns false if all of them have already appeared.</summary>
    private bool FinishShowingResults()
    {
        if (_phase3RewardsView.Count == 0 ||
            loop.Clock.RealTime - _phase3Time >= (_phase3RewardsView.Count * ResultRewardShowDelay) + ResultRewardItemAnimTime)
        {
            return false;
        }

        foreach (var view in _phase3RewardsView)
        {
            view.FinishAnimationsForState(StateRole.Show);
        }

        _phase3RewardsView.Clear();
        return true;
    }

    private void ConfigureResultItem(ReferenceView view, BonusInfo entry)
    {
        view.SetState(StateRole.Reset);
        var reward = view.GetInnerRef(InnerRefRole.RewardItem)!;
        entry.BonusProto.InitView(reward, userInfo, isLootboxOpened: false);
        entry.DataAs<BonusCard>()?.CardId?.FillView(reward, avatarSq: false);
        reward.SetAmount(entry.BonusElementsType == BonusElementsE.Money ? TextRole.MoneyCount : TextRole.Count, entry.Count);
        Fly(view, entry, entry.Count, InPlace).Forget("#ui# Rewards on their way");
    }

    /// <summary>Lets money fly to its amount in the top bar. Does nothing in battles, which have no such bar.</summary>
    /// <param name="amount">
    /// The amount by which the display counts up. If several rewards of the same currency fly at the same time, this is
    /// the sum of this reward and the later ones.
    /// </param>
    /// <param name="inPlace">Currencies whose icons burst out but fly nowhere.</param>
    private async Task Fly(ReferenceView view, BonusInfo entry, int amount, params CurrencyType[] inPlace)
    {
        if (anchors.Root == null || entry.DataAs<BonusMoney>() is not { } money)
        {
            return;
        }

        // Wait one frame, because the views don't have their positions yet.
        await Waits.WaitOneFrame(Closed);
        var currency = money.GetCurrencyType();
        var later = _context.CompensationList
            .Where(pair => pair.Compensation.DataAs<BonusMoney>()?.GetCurrencyType() == currency).Sum(static pair => pair.Compensation.Count);
        if (inPlace.Contains(currency))
        {
            view.RunEmitterInPlace(currency);
        }
        else if (later == 0)
        {
            view.RunEmitter(currency, amount);
        }
        else
        {
            // The player already has the money of the later pages. Don't show it before it flies.
            WhileOpened.Add(view.HoldAmount(currency));
            var end = userInfo.Money[money.MoneyType!.Code].Value - later;
            view.RunEmitter(currency, end - amount, end);
        }
    }

    private void ShowCompensationPhase()
    {
        var pairs = _context.CompensationList;
        if (pairs.Count == 0)
        {
            CloseSelf();
            return;
        }

        SetState(StateRole.Overcup);
        GetContainer(ContainerRole.OvercupContainer)!.FillWithItems(
            pairs.Take(CompensationsOnPage).Index(), (view, pair) => ShowCompensation(view, pair.Item.Master, pair.Item.Compensation, SumFrom(pair.Index)));
        pairs.RemoveRange(0, Math.Min(CompensationsOnPage, pairs.Count));
        _currentState = pairs.Count == 0 ? State.PhaseCompensationFinish : State.PhaseCompensation;

        // The amount by which the top bar must still count up: this reward and the later ones of the same currency on
        // this page.
        int SumFrom(int index) => pairs.Take(CompensationsOnPage).Skip(index).Select(static pair => pair.Compensation)
            .Where(other => other.BonusElementsType == BonusElementsE.Money && other.BonusId == pairs[index].Compensation.BonusId)
            .Sum(static other => other.Count);
    }

    private void ShowCompensation(ReferenceView view, BonusInfo master, BonusInfo compensation, int amount)
    {
        FillCard(InnerRefRole.OriginalCard, master, compensation.CompensationCardCount);
        if (compensation.BonusElementsType == BonusElementsE.Money)
        {
            view.SetState(StateRole.Money);
            view.SetAmount(TextRole.MoneyCount, compensation.Count);
            Fly(view, compensation, amount, CurrencyType.DoubleToken).Forget("#ui# Rewards on their way");
        }
        else
        {
            view.SetState(StateRole.Cards);
            FillCard(InnerRefRole.FinalCard, compensation, compensation.Count);
        }

        void FillCard(InnerRefRole role, BonusInfo entry, int count)
        {
            if (entry.DataAs<BonusCard>()?.CardId is { } card && view.GetInnerRef(role) is { } cardView)
            {
                card.FillView(cardView, avatarSq: false);
                cardView.SetText(TextRole.Progress, count);
            }
        }
    }
}
