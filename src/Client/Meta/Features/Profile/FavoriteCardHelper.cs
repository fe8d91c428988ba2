using Kesh.Client.User;
using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Features.Profile;

/// <summary>Finds the name of a player's favourite card.</summary>
public static class FavoriteCardHelper
{
    public static string GetFavoriteCardName(UserInfo user) =>
        FavoriteCard.Find(user.Storage, user.CardsUsage, user.Deck.Cards.Select(static card => card.CardId))?.Title ?? "";
}
