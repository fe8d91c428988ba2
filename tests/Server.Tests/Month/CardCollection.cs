using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server.Month;

/// <summary>Brings a player's cards into a late state of the game.</summary>
internal static class CardCollection
{
    /// <summary>Gives the player all cards at their highest levels.</summary>
    /// <param name="left">Number of upgrades that the player can still make.</param>
    public static void Complete(Amf state, Storage storage, int left = 0)
    {
        var player = new Player(state, storage);
        foreach (var card in storage.Cards.Values.Where(static card => card.ShowInDeck))
        {
            var missing = Math.Min(left, card.Rarity!.Upgrades.Count);
            player.SetCard(card.Id, 0, card.Rarity.Upgrades.Count - missing);
            left -= missing;
        }
    }
}
