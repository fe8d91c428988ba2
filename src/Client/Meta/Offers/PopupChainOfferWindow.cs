using Kesh.Client.Meta.Rewards;
using Kesh.Client.Records;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Shop;
using Kesh.Core.Events;
using Kesh.Core.Time;
using R3;

namespace Kesh.Client.Meta.Offers;

/// <summary>Shows a chain of offers, in which the player must take each one before they can take the next.</summary>
[UiScreen(ScreenType.PopupChainOffer)]
public sealed class PopupChainOfferWindow(UserInfo userInfo, OfferSeller seller, ServerTime serverTime) : Window
{
    /// <summary>
    /// Ids of the chain's steps that the player has taken. The set also contains ids of offers outside the chain, which
    /// have no effect.
    /// </summary>
    private readonly HashSet<int> _userOffersIds = [];
    private OfferInfo? _chainOfferInfo;

    /// <summary>
    /// Id of the chain that is shown. The window closes when this chain ends, even if another chain has started.
    /// </summary>
    private int? _shown;

    /// <summary>Whether the steps are shown for a wide window, in which up to four of them are in one row.</summary>
    private bool _isWide;

    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        var running = GetRunning();
        _shown = running.Find(chain => chain.OfferId == (context as OfferInfo)?.OfferId)?.OfferId ?? running.FirstOrDefault()?.OfferId;
        Init();
        _chainOfferInfo?.UpdateViewedInfo(userInfo);
        WhileOpened.Add(Streams.Subscribe(UiEvent.OffersUpdated, Init));
        var stage = Stage;
        stage.Resized += FollowShape;
        WhileOpened.Add(Disposable.Create(() => stage.Resized -= FollowShape));
        EverySecond(() =>
        {
            if (_chainOfferInfo is not { } chain || chain.FinishTime < serverTime.UtcNow)
            {
                CloseSelf();
                return;
            }

            SetTextValues(TextRole.TimerPrepare, Storage.GetFormattedTime(chain.FinishTime - serverTime.UtcNow));
        });
    }

    /// <summary>Returns the current chains. The server's list also contains chains that are over.</summary>
    private List<OfferInfo> GetRunning() =>
        userInfo.GetOrderedOffers(popupSorting: false).FindAll(static offer => offer.OfferStatic?.TypeIsChain == true);

    private void Init()
    {
        _userOffersIds.Clear();
        _userOffersIds.UnionWith(userInfo.Offers.Keys);
        _chainOfferInfo = GetRunning().Find(chain => chain.OfferId == _shown);
        if (_chainOfferInfo == null)
        {
            CloseSelf();
            return;
        }

        UpdateView();
    }

    /// <summary>Shows the steps again when the window becomes wide or high, because their order changes.</summary>
    private void FollowShape()
    {
        if (WindowShape.IsWide(Stage.Size) != _isWide)
        {
            UpdateView();
        }
    }

    private void UpdateView()
    {
        if (_chainOfferInfo?.OfferStatic is not { TypeAsChain: { } chain } offer)
        {
            return;
        }

        SetText(TextRole.Title, offer.Title);
        var current = chain.List.FindIndex(step => !_userOffersIds.Contains(step));
        var steps = chain.List.Select((id, i) => (Id: id, State: current < 0 || i < current ? StateRole.Collected
            : i == current ? StateRole.Collectable
            : StateRole.Locked)).ToList();

        // In windows that aren't wide, the first four steps form a loop: they run to the right in the upper row and
        // back in the lower one.
        _isWide = WindowShape.IsWide(Stage.Size);
        if (steps.Count >= 4 && !_isWide)
        {
            (steps[2], steps[3]) = (steps[3], steps[2]);
        }

        GetContainer(ContainerRole.Items)!.FillWithItems(steps, (view, step) => FillItem(view, step.Id, step.State, step.Id == steps[^1].Id));
    }

    private void FillItem(ReferenceView view, int id, StateRole state, bool isLast)
    {
        if (!Storage.Offers.TryGetValue(id, out var offer))
        {
            return;
        }

        view.SetState(isLast || offer.PriceAsInGame is not { Data.Money: <= 0 } ? StateRole.Premium : StateRole.Ordinary);
        view.SetState(state);
        offer.ShowPrice(view.GetInnerRef(InnerRefRole.Button)!, userInfo);
        if (offer.BonusId?.Elements is [{ Data: var reward }, ..])
        {
            reward.InitView(view, userInfo, isLootboxOpened: false);
            view.OnClick(ButtonRole.Select, () => reward.ShowInfoPopup(view, userInfo));
        }

        view.OnClick(ButtonRole.Pay, () => OnOfferClick(offer, state));
    }

    private void OnOfferClick(Content.Economy.Offers offer, StateRole state)
    {
        if (state == StateRole.Locked)
        {
            ScreenType.Hint.Close();
            ScreenType.Hint.Open(Storage.GetPhrase("ChainOfferLockedHint"));
        }
        else if (state == StateRole.Collectable)
        {
            seller.Buy(offer, () =>
            {
                _userOffersIds.Add(offer.Id);
                if (IsOpened)
                {
                    UpdateView();
                }
            });
        }
    }
}
