/*
 * Fills the ladder's row for a league. LeaguesWindow calls SetData when the list fills or
 * refreshes the row, and the base class keeps the data for the progress bar. The card and
 * special-cell sections are each hidden first and shown again only if the league has content for
 * them, so a refill doesn't keep a section that no longer applies.
 */
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;

namespace Kesh.Client.Meta.Features.LeagueLadder;

/// <summary>Shows a league: its name, the cards that it unlocks, and the special cells of its battlefields.</summary>
public sealed class LeagueCellLeagueView(Storage storage, UserInfo userInfo) : LeagueCellView(storage)
{
    /// <summary>
    /// Size of the first group once the cards are split. The second group takes the rest, however
    /// many there are.
    /// </summary>
    private const int CARDS_IN_ROW = 5;

    /// <summary>From this number on, the cards of a league are split into two groups.</summary>
    private const int CARDS_IN_ROW_LIMIT = 7;

    public override void SetData(Data data)
    {
        base.SetData(data);
        var row = (LeagueData)data;
        Refs.SetText(TextRole.Title, row.League.Title);
        Refs.SetAmount(TextRole.Rating, row.Rating);
        Refs.SetTextValues(TextRole.Number, row.Number);
        Refs.SetImage(ImageRole.Icon, row.League.IconPath);
        ShowCards(row);
        ShowSpecialCells(row);
    }

    private void ShowCards(LeagueData row)
    {
        Refs.SetState(StateRole.HideBothRows);
        if (!row.IsWithCards())
        {
            return;
        }

        Refs.SetState(StateRole.ShowFirstRow);
        var cards = new List<Cards>();
        foreach (var id in row.League.SortedCards)
        {
            cards.Add(Storage.Cards[id]);
        }

        // With 6 cards, first is 6 and the second row stays hidden. With 7, the rows get 5 and 2,
        // so a split never leaves a card alone.
        var first = cards.Count < CARDS_IN_ROW_LIMIT ? cards.Count : CARDS_IN_ROW;
        Fill(ContainerRole.FirstItemsRow, cards.GetRange(0, first));
        if (first < cards.Count)
        {
            Refs.SetState(StateRole.ShowSecondRow);
            Fill(ContainerRole.SecondItemsRow, cards.GetRange(first, cards.Count - first));
        }
    }

    private void Fill(ContainerRole role, List<Cards> cards) => Refs.GetContainer(role)!.FillWithItems(
        cards,
        (view, card) =>
        {
            card.FillView(view, avatarSq: true);
            // Ownership is checked when the row is filled, not when the card is clicked.
            if (!userInfo.HasCard(card.Id))
            {
                view.OnClick(ButtonRole.Select, () => card.ShowPopup(showTopPanel: false));
            }
        });

    private void ShowSpecialCells(LeagueData row)
    {
        Refs.SetState(StateRole.HideSpecialCellsRow);
        if (row.IsWithSpecialCells())
        {
            Refs.SetState(StateRole.ShowSpecialCellsRow);
            Refs.GetContainer(ContainerRole.SpecialCellItemsRow)!.FillWithSpecialCells(row.League);
        }
    }
}
