/*
 * Lists the cards that a random reward of the given rarity can yield, and opens a card's own
 * window when the player selects it.
 */
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content.Battle;

namespace Kesh.Client.Meta.Rewards.Chests;

/// <summary>Shows the cards that this player can get as a random card of a rarity.</summary>
[UiScreen(ScreenType.RandomCardsPopup)]
public sealed class RandomCardsPopup(UserInfo userInfo) : Window
{
    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel, ButtonRole.Ok);
        // The popup closes unless the context is a rarity and the lookup finds one for this
        // player.
        if (context is not CardRarity asked || Storage.FindRandomRarity(asked, userInfo) is not { } rarity)
        {
            CloseSelf();
            return;
        }

        SetState(rarity.GetStateRole());
        SetText(TextRole.Title, rarity.InfoWindowTitle);
        // Cards are looked up by the rarity asked for, whereas the look, title and start level
        // come from the one found.
        GetContainer(ContainerRole.Cards)!.FillWithItems(Storage.FindRandomCards(asked, userInfo), (view, card) =>
        {
            card.FillView(view, avatarSq: false);
            view.OnClick(ButtonRole.Select, () => ScreenType.CardPopup.Open(
                new CardWindowContext { CardInfo = new CardInfo(card, card.Id, rarity.StartLevel) }));
        });
    }
}
