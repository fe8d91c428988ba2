/*
 * Fills the window once, in OnOpen, from two sources: the FightFinishContext gives the result, the
 * ratings and the win rates, while Teams and PlayerManager give the names, castle levels, decks
 * and hearts. ShowDeck serves both sides. Closing takes two steps: the button only starts the
 * FadeOut state, and the animation event named FadeOutComplete then calls CloseSelf, so an
 * animation without that event would leave the window open.
 */
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using R3;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Shows the result of a duel or of a battle in an adventure run. When the player presses the button, the window fades
/// out and then closes.
/// </summary>
[UiScreen(ScreenType.FightFinishDuel), NeedsEvents("FadeOutComplete")]
public sealed class FightFinishDuelWindow(Teams teams, PlayerManager player) : Window
{
    /// <summary>Maximum space between the cards of a deck, in canvas units.</summary>
    private const float Gap = 2f;

    protected override void OnOpen(object? context)
    {
        var finish = (FightFinishContext)context!;
        OnAfterClose = finish.OnAfterClose;
        WhileOpened.Add(Refs.AnimationEvent.Where(static name => name == "FadeOutComplete").Subscribe(_ => CloseSelf()));
        OnClick(ButtonRole.Ok, () => _ = SetState(StateRole.FadeOut));
        this.TellResult(finish.BattleResult, finish.HasLeft);
        // The text is also set when the opponent has stayed, so that no tip from an earlier
        // opening can remain.
        SetText(TextRole.Tip, finish.HasOpponentLeft ? Storage.GetPhrase("Finish_opponent_left") : "");
        var self = teams.Self;
        SetText(TextRole.Name, PlayerText.Literal(self.Nick));
        SetAmount(TextRole.Rating, finish.RatingBeforeFight);
        SetText(TextRole.PlayerLevel, self.CastleLevel);
        SetText(TextRole.PlayerWinRate, $"{finish.WinRateBeforeFight}%");
        GetInnerRef(InnerRefRole.UserAvatar)!.FillAvatarView(self.AvatarPath, self.AvatarFramePath);
        ShowDeck(ContainerRole.PlayerCards, self);
        GetContainer(ContainerRole.PlayerHearts)!.FillHearts(player.Lifes.Value, player.FullLifes.Value);
        GetContainer(ContainerRole.OpponentHearts)!.FillHearts(player.OpponentLifes.Value, player.FullOpponentLifes.Value);
        // OfType also skips null entries. If no opponent is found, the opponent's texts, avatar
        // and deck are not filled in, but their hearts already are, because these come from
        // PlayerManager.
        if (teams.GetOpponents().OfType<Player>().FirstOrDefault() is { } opponent)
        {
            SetText(TextRole.OpponentNick, PlayerText.Literal(opponent.Nick));
            SetAmount(TextRole.OpponenRating, finish.OpponentRatingBeforeFight);
            SetText(TextRole.OpponentLevel, opponent.CastleLevel);
            SetText(TextRole.OpponentWinRate, $"{finish.OpponentWinRateBeforeFight}%");
            GetInnerRef(InnerRefRole.EnemyAvatar)!.FillAvatarView(opponent.AvatarPath, opponent.AvatarFramePath);
            ShowDeck(ContainerRole.OpponentCards, opponent);
        }
    }

    private void ShowDeck(ContainerRole role, Player owner)
    {
        var cards = GetContainer(role)!;
        cards.FillWithItems(owner.Deck, static (view, card) =>
        {
            card.Card!.FillView(view, avatarSq: false);
            // The level index counts from zero, so a card with index 0 is shown as level 1.
            view.SetText(TextRole.Level, card.LevelIndex + 1);
            view.OnClick(ButtonRole.Select, () => ScreenType.CardPopup.Open(new CardWindowContext { CardInfo = card }));
        });
        // Must follow the fill, because it spaces the cards that are in the container by then.
        cards.Fit(Gap);
    }
}
