using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>A prepared state that developers can give a player.</summary>
/// <param name="Id">Number of this state in developers' commands.</param>
/// <param name="League">
/// Number of the player's league, from 0. If there are fewer leagues, the player gets the last one.
/// </param>
/// <param name="CardLevel">
/// Minimum level of the player's cards, from 0. Cards with fewer levels get their last level.
/// </param>
/// <param name="Money">Minimum amount of each currency.</param>
internal sealed record Preset(int Id, string Title, int League, int CardLevel, int Money)
{
    public static readonly Preset[] All =
    [
        new(1, "First day", League: 0, CardLevel: 0, Money: 500),
        new(2, "Half way up", League: 4, CardLevel: 4, Money: 20_000),
        new(3, "Everything there is", League: 1000, CardLevel: 1000, Money: 1_000_000),
    ];

    public void Apply(Player player, Amf state, Storage storage)
    {
        var leagues = storage.SortedLeagues.Take(League + 1).ToList();
        state["rating"] = state["ratingMax"] = leagues[^1].GetRatingToAchieve();
        state["castleLevel"] = Math.Clamp(CardLevel + 1, 1, storage.CastleSettings.Levels.Max(static level => level.Level));
        foreach (var id in leagues.SelectMany(static league => league.Cards).Distinct())
        {
            player.AddCards(id, 0);
            player.SetCard(id, 100, Math.Clamp(CardLevel, player.GetCardLevel(id), storage.Cards[id].Rarity?.Upgrades.Count ?? 0));
        }

        foreach (var (_, type) in storage.MoneyTypes)
        {
            player.SetMoney(type.Code, Math.Max(player.GetMoney(type.Code), Money));
        }
    }
}
