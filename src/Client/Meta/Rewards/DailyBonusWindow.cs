/*
 * Shows the week's calendar with a hand pointing at today's reward, and requests that reward from
 * the server when the player clicks it. Opening picks the calendar, fills a view for each day but
 * the last, and then sets up the last day's chest and the main button separately. Both paths end
 * in one command, guarded by a flag so that an opening sends it only once. The reply decides what
 * follows: a single money reward flies out before the window closes, and anything else goes to the
 * reward window.
 */
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Meta.Home;
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Core.Time;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using static Kesh.Content.Economy.DailyRewards.RewardsChoiceItem;

namespace Kesh.Client.Meta.Rewards;

/// <summary>Shows the daily rewards for a week. The player takes today's reward here.</summary>
[UiScreen(ScreenType.DailyBonus)]
public sealed class DailyBonusWindow(UserInfo userInfo, TopPanelClicks clicks) : Window
{
    /// <summary>
    /// Counted from 0, so the title shows 6 + 1 = 7, and the main button takes the reward only when
    /// today's index is 6.
    /// </summary>
    private const int LastDayIndex = 6;

    /// <summary>
    /// Time between taking money and closing the window, in seconds. Meanwhile, the money starts to fly to the player's
    /// amount.
    /// </summary>
    private const float CloseDelay = 1f;

    /// <summary>Whether the player has already clicked today's reward.</summary>
    private bool _isTaken;

    public override bool IsTappedThrough => true;

    /// <summary>
    /// Whether the main button takes the reward. Before the last day, it only shows the last day's chest.
    /// </summary>
    public override bool AgreesByKey => Today == LastDayIndex;

    /// <summary>
    /// Counts from 0, like the index given to each day's view; the labels add 1, so index 2 appears
    /// as day 3.
    /// </summary>
    private int Today => userInfo.DailyRewardsIndex.Value;

    /// <summary>League that decides what the chests contain.</summary>
    private Leagues? ChestLeague => Storage.FindPromisedLeague(userInfo, userInfo.DailyRewardsLeagueId.Value);

    protected override void OnOpen(object? context)
    {
        // Without this reset, a window object that is opened again would ignore the click on the
        // new day's reward.
        _isTaken = false;
        // An unknown calendar id falls back to the first calendar, so the result is null only if
        // there are no calendars.
        var calendar = Storage.DailyRewards.GetValueOrDefault(userInfo.DailyRewardId.Value) ?? Storage.DailyRewards.Values.FirstOrDefault();
        // With seven rewards, indexes 0 to 6 pass, while -1 and 7 close the window before anything
        // is filled.
        if (calendar == null || Today < 0 || Today >= calendar.Rewards.Count)
        {
            CloseSelf();
            return;
        }

        clicks.IsTopPanelClicksAvail.Value = false;
        WhileOpened.Add(Streams.Subscribe<ScreenType>(UiEvent.ScreenActivated, screen =>
        {
            if (screen == ScreenType.DailyBonus)
            {
                Node.MoveToLast();
            }
        }));
        SetState(Today == LastDayIndex ? StateRole.Active : StateRole.Inactive);
        SetTextValues(TextRole.Title, LastDayIndex + 1);
        ReferenceView? target = null;
        // The last reward is left out because it has its own place in the window; seven rewards
        // give views for indexes 0 to 5.
        GetContainer(ContainerRole.Common)!.FillWithItems(calendar.Rewards.SkipLast(1).Index(), (view, day) =>
        {
            FillDay(view, day.Index, day.Item);
            target = day.Index == Today ? view : target;
        });
        ShowLastDay(calendar.Rewards[^1]);
        // On the last day no view matches today's index, so the hand points at the chest image
        // instead.
        Point(target?.Node ?? GetImage(ImageRole.ChestBase)!.Node).Forget("#ui# A hand that points at today's reward");
    }

    /// <summary>
    /// Undoes the block from opening; otherwise the top panel would stay unclickable after the
    /// window has gone.
    /// </summary>
    protected override void OnClose() => clicks.IsTopPanelClicksAvail.Value = true;

    /// <summary>
    /// Returns the value for the league that the server has chosen for the calendar. On the first day of a week, the
    /// player's present league counts.
    /// </summary>
    private int GetValueByLeague(List<LeagueValuesStruct> values)
    {
        // If there is no league at all, or no entry covers it, this throws instead of showing a
        // wrong amount.
        var league = Storage.Leagues.GetValueOrDefault(userInfo.DailyRewardsLeagueId.Value) ?? Storage.FindMyLeague(userInfo);
        return values.Find(value => league != null && value.Covers(league))?.Value
            ?? throw new InvalidOperationException($"League {league} not found from LeagueValuesStruct");
    }

    private void FillDay(ReferenceView view, int day, DailyRewards.RewardsChoiceItem reward)
    {
        view.Id.Value = $"daily_reward_{day}";
        view.SetTextValues(TextRole.Title, day + 1);
        var isPast = day < Today;
        switch (reward.Rewards)
        {
            case MoneyStruct { MoneyType: { } type } money:
                view.SetState(StateRole.Money);
                view.SetAmount(TextRole.MoneyCount, GetValueByLeague(money.Counts));
                view.SetImage(ImageRole.Money, type.IconPile);
                OnSelect(() => MoneyInfoHelper.ShowMoneyInfo(view, type));
                break;
            case CardStruct { CardId: { } card } cards:
                view.SetState(StateRole.Cards);
                view.SetText(TextRole.CardCount, GetValueByLeague(cards.Counts));
                card.FillView(view, avatarSq: false);
                OnSelect(() => ScreenType.CardPopup.Open(new CardWindowContext { CardInfo = new CardInfo(card, card.Id, 0) }));
                break;
            case LootboxStruct { LootboxId: { } chest }:
                view.SetState(StateRole.Lootbox);
                chest.FillView(view, isOpened: isPast);
                // The chest's id travels with the click into the reward window's context. Other
                // kinds leave it at 0, which means no chest.
                OnSelect(() => ShowChest(chest), chest.Id);
                break;
            case RandomCardStruct cards when Storage.FindRandomRarity(cards.CardRarity, userInfo) is { } rarity:
                view.SetState(StateRole.RandomCard);
                view.SetState(rarity.GetStateRole());
                view.SetText(TextRole.RandomCardCount, GetValueByLeague(cards.Counts).GetCardCountString());
                OnSelect(() => ScreenType.RandomCardsPopup.Open(rarity));
                break;
        }

        // If today's index is 2, days 0 and 1 are collected, day 2 is collectable and later days
        // are new.
        view.SetState(isPast ? StateRole.Collected : day == Today ? StateRole.Collectable : StateRole.New);

        // Today's click takes the reward, and a future day's click explains it. Past days react
        // only if they held money; a past card or chest gets no click handler.
        void OnSelect(Action explain, int chestId = 0)
        {
            if (day == Today)
            {
                view.OnClick(ButtonRole.Select, () => SendGetDailyRewardCommand(view, chestId));
            }
            else if (!isPast || reward.Rewards is MoneyStruct)
            {
                view.OnClick(ButtonRole.Select, explain);
            }
        }
    }

    private void ShowLastDay(DailyRewards.RewardsChoiceItem reward)
    {
        if (reward.Rewards is not LootboxStruct { LootboxId: { } chest })
        {
            return;
        }

        // Read once, so that the button's action and the look of the legend agree even if the
        // day's index changes while the window is open.
        var isToday = Today == LastDayIndex;
        chest.FillView(Refs, isOpened: false);
        OnClick(ButtonRole.Take, () =>
        {
            if (isToday)
            {
                SendGetDailyRewardCommand(null, chest.Id);
            }
            else
            {
                ShowChest(chest);
            }
        });
        // The legend lists what the chest drops in the promised league; without a matching line it
        // stays empty.
        var drop = chest.DropCards.Find(line => line.LeagueId == ChestLeague);
        GetContainer(ContainerRole.Legend)!.FillWithItems(drop?.SortedCards ?? [], (view, cards) =>
        {
            if (Storage.FindRandomRarity(cards.Rarity, userInfo) is { } rarity)
            {
                view.SetState(rarity.GetStateRole());
            }

            view.SetState(isToday ? StateRole.Active : StateRole.Inactive);
            view.SetText(TextRole.Count, cards.CountText);
        });
    }

    private void ShowChest(Lootboxes chest) => ScreenType.Lootbox.Open(new LootboxWindowContext
    {
        Lootbox = chest, League = ChestLeague, ForceOkButton = true, IsShort = true,
    });

    private async Task Point(Node target)
    {
        if (GetObject(ObjectRole.Hand) is not { } hand)
        {
            return;
        }

        // Wait one frame, because the days don't have their positions yet.
        hand.ActiveSelf = false;
        // The hand is placed by world position and doesn't follow its target, so it must be placed
        // again when the layout changes size.
        AfterResizing(() => hand.WorldPosition = target.WorldPosition);
        await Waits.WaitOneFrame(Closed);
        hand.WorldPosition = target.WorldPosition;
        hand.ActiveSelf = true;
    }

    /// <summary>
    /// Called with the day's view, or with null for the last day's chest, which has no such view
    /// and therefore leads to the reward window.
    /// </summary>
    private void SendGetDailyRewardCommand(ReferenceView? view, int chestId)
    {
        if (_isTaken)
        {
            return;
        }

        _isTaken = true;
        // The reply can arrive after the window has closed. The callbacks check this opening's
        // token before they touch the window.
        var closed = Closed;
        new GetDailyRewardCommand
        {
            OnSuccess = reply =>
            {
                Streams.Raise(UiEvent.ClientHandlerDailyBonusCollected);
                // Comes before the check for closing, because the player must receive the rewards
                // even if there is no longer a window to show them.
                var bonuses = userInfo.TakeRewards(reply);
                if (closed.IsCancellationRequested)
                {
                    return;
                }

                // Matches exactly one reward that is money. Two rewards, or a single card, are
                // shown in the reward window instead.
                if (view != null && bonuses is [{ BonusProto.Data: Bonus.BonusMoney money }])
                {
                    view.SetState(StateRole.Collected);
                    GetObject(ObjectRole.Hand)?.ActiveSelf = false;
                    view.RunEmitter(money, CurrencyType.DoubleToken);
                    CloseAfter(Waits.WaitSecondsRealtime(CloseDelay)).Forget("#ui# The day's reward");
                    return;
                }

                CloseSelf();
                ScreenType.Reward.Open(new RewardContext(bonuses, Storage) { LootboxId = chestId });
            },
            OnError = error =>
            {
                // The player can't close this window, so close it here. Another try would be useless, because the
                // server would refuse it, too.
                Log.Error(error);
                if (!closed.IsCancellationRequested)
                {
                    CloseSelf();
                }
            },
        }.Send();
    }
}
