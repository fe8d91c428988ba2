using Kesh.Client.User;
using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Features.Profile;

/// <summary>The card that stands for the player.</summary>
public static class FavoriteCardHelper
{
    public static string GetFavoriteCardName(UserInfo user) =>
        FavoriteCard.Find(user.Storage, user.CardsUsage, user.Deck.Cards.Select(static card => card.CardId))?.Title ?? "";
}
