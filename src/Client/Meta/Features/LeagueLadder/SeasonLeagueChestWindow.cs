using Kesh.Client.Records;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using R3;

namespace Kesh.Client.Meta.Features.LeagueLadder;

/// <summary>
/// Shows the chests that players get at the end of the season: the one for the player's league, and those for higher
/// leagues. Players who aren't in a season league yet see all of these chests.
/// </summary>
// The states below belong to the info bubble that this window opens, not to the window itself.
[UiScreen(ScreenType.SeasonLeagueChest), MayLack(StateRole.ArrowBottom, StateRole.ArrowLeft)]
public sealed class SeasonLeagueChestWindow(UserInfo userInfo) : Window
{
    /// <summary>Contents of the large chest at the top.</summary>
    private Lootboxes.StructDropCards? _drop;

    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Exit, ButtonRole.Ok, ButtonRole.Cancel);
        OnClick(ButtonRole.Info, ShowChances);
        WhileOpened.Add(userInfo.RatingMax.Subscribe(UpdateView));
    }

    private static Lootboxes.StructDropCards? FindDrop(Leagues league) =>
        league.EndSeasonLootbox?.DropCards.Find(drop => drop.LeagueId == league);

    private void UpdateView(int rating)
    {
        var leagues = Storage.SortedLeagues;
        if (leagues.FirstOrDefault(static league => league.IsSeasonLeague()) is not { } first)
        {
            return;
        }

        var mine = Storage.FindLeagueByRating(rating);
        var inSeason = mine?.IsSeasonLeague() == true;
        var league = inSeason ? mine! : first;
        league.EndSeasonLootbox?.FillView(GetInnerRef(InnerRefRole.ChestItem)!, isOpened: false);
        _ = SetState(inSeason ? StateRole.Tip : StateRole.TipAlternative);
        if (!inSeason)
        {
            SetTextValues(TextRole.TipAlternative, new Amount(first.GetRatingToAchieve()));
        }

        // List the leagues from the highest down to the one whose chest is shown large at the top.
        List<RowData> rows = [.. leagues.Where(other => other.Rating >= league.Rating).Reverse()
            .Select(other => new RowData(other, inSeason && other == league))];
        _ = SetState(rows.Count switch { 1 => StateRole.SingleLine, 2 => StateRole.DoubleLine, _ => StateRole.TriplePlusLine });

        // The new state has changed the height of the list, so the layout must be updated.
        Rect.RebuildLayout();
        var list = GetScroller(ScrollerRole.Items)!;
        list.Clear();
        rows.ForEach(row => list.AddItem(ScrollerItemRole.Item, row, OnUpdateRow));
        list.ReloadData(1f);
        _drop = FindDrop(league);
    }

    private void ShowChances()
    {
        if (_drop != null)
        {
            new SimpleInfoBubbleContext
            {
                Screen = ScreenType.PercentageInfoBubble,
                Rewards = _drop,
                States = [StateRole.ArrowBottom, StateRole.ArrowLeft],
                Anchor = GetObject(ObjectRole.BubbleAnchor)!.Rect,
            }.Open();
        }
    }

    private void OnUpdateRow(ScrollerRow<RowData> row)
    {
        var (view, league) = (row.View!, row.Data.League);
        view.SetTextValues(TextRole.Header, league.Title);
        _ = view.SetState(row.Data.IsActive ? StateRole.Active : StateRole.Inactive);
        var rewards = view.GetContainer(ContainerRole.Rewards)!;
        var drop = FindDrop(league);
        rewards.FillWithItems(drop?.Money ?? [], static (item, money) =>
        {
            if (money.Data.MoneyType is { Code: (int)MoneyId.Gold or (int)MoneyId.Gems } type)
            {
                _ = item.SetState(MoneyIdExt.GetMoneyId(type.Code).GetStateRole());
            }

            item.SetAmount(TextRole.Count, money.Data.Money);
            if (money.Data.MoneyType is { } currency)
            {
                item.OnClick(ButtonRole.Select, () => MoneyInfoHelper.ShowMoneyInfo(item, currency));
            }
        });
        rewards.FillWithItems(
            drop?.SortedCards ?? [],
            static (item, cards) =>
            {
                _ = item.SetState(StateRole.Cards);
                item.SetText(TextRole.Count, cards.Chance >= 1 ? $"x{cards.Count}" : $"x0 - x{cards.Count}");
                if (cards.Rarity is { } rarity)
                {
                    _ = item.SetState(rarity.GetStateRole());
                    item.OnClick(ButtonRole.Select, () => ScreenType.RandomCardsPopup.Open(rarity));
                }
            },
            keepItems: true);
        var legend = drop?.Cards.Find(static cards => cards.Rarity?.RarityValue == CardRarity.RarityId.Legend);
        _ = view.SetState(legend != null ? StateRole.VisibleInfoButton : StateRole.HiddenInfoButton);
        if (legend != null)
        {
            view.OnClick(ButtonRole.Info, () => legend.ShowCardInfoBubble(view));
        }
    }

    /// <param name="IsActive">Whether the player is in this league.</param>
    private readonly record struct RowData(Leagues League, bool IsActive);
}
