using Kesh.Client.Battle.Match.Players;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Text;

namespace Kesh.Client.Battle.Screens;

/// <summary>Tells who has lost a fight what to do better: the plainest reason that applies.</summary>
internal static class DefeatAdvice
{
    /// <summary>Cards left in the hand by the last round are no matter of chance from so many on.</summary>
    private const int ManyCards = 2;

    public static string Get(Storage storage, Teams teams, UserInfo user, PlayerManager player)
    {
        if (player.Summons.Value >= ManyCards)
        {
            return storage.GetPhrase("Advice_hand").F(player.Summons.Value);
        }

        return storage.GetPhrase(
            user.AvailCards.Any(user.CanUpgrade) ? "Advice_upgrade"
            : teams.GetOpponents().OfType<Player>().Select(GetLevel).DefaultIfEmpty().Average() >= GetLevel(teams.Self) + 1.0 ? "Advice_levels"
            : "Advice_places");
    }

    /// <summary>Scripted opponents bring no deck.</summary>
    private static double GetLevel(Player player) => player.Deck.Select(static card => card.LevelIndex).DefaultIfEmpty().Average();
}
