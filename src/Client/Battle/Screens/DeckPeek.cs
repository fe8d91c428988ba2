/*
 * Fills one shared container with the chosen player's deck, and uses view states to place it and
 * mark card levels. For each touch, OnTouch has to run before the Show methods, because it decides
 * whether they may open a deck.
 */
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Battle.Screens;

/// <summary>Shows a player's deck when their name is touched, until the next touch.</summary>
public sealed class DeckPeek(ReferenceView hud, Teams teams)
{
    private bool _isShown;
    private bool _hasJustClosed;

    public void ShowOwn() => Show(StateRole.AllyLeftCards, teams.Self, StateRole.Ally);

    /// <summary>
    /// Null entries are skipped, so this shows the first opponent who is present, or nothing.
    /// </summary>
    public void ShowOpponent() => Show(StateRole.OpponentLeftCards, teams.GetOpponents().OfType<Player>().FirstOrDefault(), StateRole.Opponent);

    public void ShowTeammate() => Show(StateRole.AllyRightCards, teams.Teammate, StateRole.Ally);

    public void ShowSecondOpponent() => Show(StateRole.OpponentRightCards, teams.GetOpponents()[1], StateRole.Opponent);

    /// <summary>Closes the deck at any touch. The same touch can't open another deck.</summary>
    public void OnTouch()
    {
        // The next touch finds no deck shown and clears this again, so that it can open one.
        _hasJustClosed = _isShown;
        if (_isShown)
        {
            _isShown = false;
            _ = hud.SetState(StateRole.HideCards);
        }
    }

    private void Show(StateRole place, Player? player, StateRole side)
    {
        if (_hasJustClosed || player == null)
        {
            return;
        }

        _isShown = true;
        hud.GetContainer(ContainerRole.CardsLeft)!.FillWithItems(player.Deck, (view, card) =>
        {
            card.Card!.FillView(view, avatarSq: true);
            _ = view.SetState(side);
            view.SetText(TextRole.Level, card.LevelIndex + 1);
            // An own copy with index 4 against the opponent's 2 gives HigherLevelCard. Without an
            // own copy, or for an ally's deck, the card is compared with itself, which gives
            // CommonLevelCard.
            var own = side == StateRole.Opponent ? teams.Self.Deck.FirstOrDefault(mine => mine.CardId == card.CardId) : null;
            _ = view.SetState((own?.LevelIndex ?? card.LevelIndex).CompareTo(card.LevelIndex) switch
            {
                > 0 => StateRole.HigherLevelCard,
                < 0 => StateRole.LowerLevelCard,
                _ => StateRole.CommonLevelCard,
            });
        });
        _ = hud.SetState(place);
    }
}
