using Kesh.Client.Battle.Match.Players;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Text;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Gives advice to a player who has lost a battle. If there are several likely reasons for the defeat, only the first
/// is mentioned.
/// </summary>
internal static class DefeatAdvice
{
    /// <summary>
    /// If at least this number of cards is left, the advice is to place them all. A single card may be left by chance.
    /// </summary>
    private const int ManyCards = 2;

    public static string Get(Storage storage, Teams teams, UserInfo user, PlayerManager player)
    {
        if (player.Summons.Value >= ManyCards)
        {
            return storage.GetPhrase("Advice_hand").F(player.Summons.Value);
        }

        if (user.AvailCards.Count(user.CanUpgrade) is > 0 and var upgrades)
        {
            return storage.GetPhrase("Advice_upgrade").F(upgrades);
        }

        return storage.GetPhrase(
            teams.GetOpponents().OfType<Player>().Select(GetLevel).DefaultIfEmpty().Average() >= GetLevel(teams.Self) + 1.0 ? "Advice_levels"
            : "Advice_places");
    }

    /// <summary>Returns the average level index of the player's cards; 0 if they have no deck.</summary>
    private static double GetLevel(Player player) => player.Deck.Select(static card => card.LevelIndex).DefaultIfEmpty().Average();
}
