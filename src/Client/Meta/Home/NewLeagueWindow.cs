/*
 * Fills the window once, in OnOpen, from the league passed as its context. After the fields that
 * all leagues share, the code takes one of two paths: ShowSeason for a season league, otherwise
 * ShowCards and ShowSpecialCells, which hide their row if the league has nothing for it. The
 * layout is rebuilt last, when it is settled which rows are visible.
 */
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Records;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Home;

/// <summary>
/// Welcomes the player to a league. Shows its new cards and special cells or, for a league that is played in seasons,
/// the chest for the end of the season.
/// </summary>
[UiScreen(ScreenType.NewLeague)]
public sealed class NewLeagueWindow(UserInfo userInfo) : Window
{
    /// <summary>Code of the phrase in the bubble that explains a special cell.</summary>
    [Authored]
    public string SpecialCellInfoKey { get; set; } = "SpecialCellInfoText";

    protected override void OnOpen(object? context)
    {
        // A missing context ends here too, because null also fails the cast.
        var league = context as Leagues ?? throw new ArgumentException("The window needs a league to greet in.", nameof(context));
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel, ButtonRole.Ok);
        SetImage(ImageRole.League, league.IconPath);
        SetText(TextRole.League, league.Title);
        // The league's place counted from the lowest one: with ratings 0, 300 and 600, the league
        // at 300 gets 2.
        SetTextValues(TextRole.Number, Storage.SortedLeagues.Count(other => other.Rating <= league.Rating));
        SetAmount(TextRole.Rating, league.GetRatingToAchieve());
        if (league.IsSeasonLeague())
        {
            SetState(StateRole.SeasonLeague);
            ShowSeason(league);
        }
        else
        {
            SetState(StateRole.Reset);
            ShowCards(league);
            ShowSpecialCells(league);
        }

        SetState(StateRole.Show);
        Rect.RebuildLayout();
    }

    private void ShowSeason(Leagues league)
    {
        league.EndSeasonLootbox?.FillView(GetInnerRef(InnerRefRole.Lootbox)!, isOpened: false);
        OnClick(ButtonRole.Chest, () => ScreenType.SeasonLeagueChest.Open());
    }

    private void ShowCards(Leagues league)
    {
        SetState(league.Cards.Count > 0 ? StateRole.ShowCardsRow : StateRole.HideCardsRow);
        GetContainer(ContainerRole.Cards)!.FillWithItems(league.Cards.Select(id => Storage.Cards[id]), (view, card) =>
        {
            card.FillView(view, avatarSq: true);
            // FindCard gives null for a card that the player doesn't have, so the popup then gets
            // a CardInfo built from the card's settings.
            view.OnClick(ButtonRole.Select, () => ScreenType.CardPopup.Open(
                new CardWindowContext { CardInfo = userInfo.FindCard(card.Id) ?? new CardInfo(card, card.Id, 0) }));
        });
    }

    private void ShowSpecialCells(Leagues league)
    {
        // A league without options for special cells counts as one with an empty list.
        var cells = league.SpecialCellsOptions?.ViewCells ?? [];
        SetState(cells.Count > 0 ? StateRole.ShowSpecialCellsRow : StateRole.HideSpecialCellsRow);
        GetContainer(ContainerRole.SpecialCellItemsRow)!.FillWithSpecialCells(league, SpecialCellInfoKey);
    }
}
