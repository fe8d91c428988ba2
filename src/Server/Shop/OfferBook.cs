using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server.Shop;

/// <summary>A player's offers. Each one is available for a limited time, and some come back later.</summary>
internal sealed class OfferBook(Player player, Storage storage)
{
    private readonly Amf _offers = player.Map("offers");

    public void Renew(DateTimeOffset now)
    {
        var time = now.ToUnixTimeSeconds();

        // Start with the offer that ended longest ago. Otherwise, others of its group could always be first.
        foreach (var offer in storage.Offers.Values.OrderBy(offer => EndOf(offer.Id)).ToList())
        {
            if (offer.NoGive || offer.TypeIsBankDaily || IsRunningOrDone(offer, time) || !player.Satisfies(offer.Conditions.Data, now)
                || !IsOfUse(offer) || storage.Offers.Values.Any(other => TakeTurns(offer, other) && FindRunning(other.Id, now) != null))
            {
                continue;
            }

            _offers[$"{offer.Id}"] = new Amf { ["cooldown"] = 0, ["duration"] = (double)(time + offer.Duration), ["adCnt"] = 0 };
            foreach (var step in offer.TypeAsChain?.List ?? [])
            {
                _offers.Unset($"{step}");
            }
        }
    }

    /// <summary>Returns the running offers whose conditions the player meets now.</summary>
    public List<Offers> FindSuitable(DateTimeOffset now) =>
        [.. storage.Offers.Values.Where(offer => FindRunning(offer.Id, now) != null && player.Satisfies(offer.Conditions.Data, now))];

    /// <summary>
    /// Ends those of the offers whose conditions the player no longer meets. Otherwise they would keep their price, but
    /// give what fits the player's new league.
    /// </summary>
    public void EndUnsuitable(List<Offers> offers, DateTimeOffset now)
    {
        foreach (var offer in offers.Except(FindSuitable(now)))
        {
            _offers[$"{offer.Id}"]["duration"] = (double)now.ToUnixTimeSeconds();
        }
    }

    /// <summary>Returns the offer's entry while it is running; otherwise null.</summary>
    public Amf? FindRunning(int id, DateTimeOffset now) =>
        _offers.ContainsKey($"{id}") && _offers[$"{id}"].GetDouble("duration") > now.ToUnixTimeSeconds() ? _offers[$"{id}"] : null;

    /// <summary>Whether the offer is the next step of a running chain.</summary>
    public bool IsNextStep(int id, DateTimeOffset now) => storage.Offers.Values.Any(offer =>
        offer.TypeAsChain is { } chain && FindRunning(offer.Id, now) != null
        && chain.List.Find(step => !_offers.ContainsKey($"{step}")) == id);

    /// <summary>
    /// Ends an offer that the player has taken. The last step of a chain ends the whole chain. Finished steps stay in
    /// the list, which shows the game that they have been taken.
    /// </summary>
    public void Finish(int id, DateTimeOffset now)
    {
        foreach (var chain in storage.Offers.Values)
        {
            if (chain.TypeAsChain?.List is [.., var last] && last == id && FindRunning(chain.Id, now) != null)
            {
                Finish(chain.Id, now);
            }
        }

        var entry = _offers[$"{id}"];
        entry["duration"] = (double)now.ToUnixTimeSeconds();
        entry["bought"] = entry.GetInt("bought") + 1;
    }

    /// <summary>
    /// Whether the two offers can't run at the same time, because both are for watching videos, both are chains or they
    /// belong to one group.
    /// </summary>
    private static bool TakeTurns(Offers one, Offers other) => one.TypeIsAd && other.TypeIsAd || one.TypeIsChain && other.TypeIsChain
        || (one.GroupId > 0 && one.GroupId == other.GroupId);

    /// <summary>
    /// Whether the player has a use for all cards that the offer contains. For a chain, these are its steps' cards.
    /// </summary>
    private bool IsOfUse(Offers offer) => (offer.TypeAsChain?.List ?? []).Select(step => storage.Offers.GetValueOrDefault(step)).Append(offer)
        .SelectMany(static part => part?.BonusId?.Elements ?? []).Select(static element => element.Data.Data).OfType<Bonus.BonusCard>().All(IsOfUse);

    /// <summary>
    /// Whether the player has a use for most copies of the card. For a random card, this must be true for most of the
    /// cards that may be drawn.
    /// </summary>
    private bool IsOfUse(Bonus.BonusCard reward)
    {
        if (reward.CardId is { } named)
        {
            return player.HasUseFor(named) && NeedsMost(named);
        }

        var choice = storage.FindRandomCards(reward.Rarity, player);
        return choice.Count(NeedsMost) * 2 > choice.Count;

        bool NeedsMost(Cards card) => player.CountMissing(card) * 2 > reward.Count;
    }

    private double EndOf(int id) => _offers.ContainsKey($"{id}") ? _offers[$"{id}"].GetDouble("duration") : 0;

    private bool IsRunningOrDone(Offers offer, long time)
    {
        if (!_offers.ContainsKey($"{offer.Id}"))
        {
            return false;
        }

        var entry = _offers[$"{offer.Id}"];
        var isOnce = offer.TypeAsLimited is { } limited && entry.GetInt("bought") >= Math.Max(1, limited.Value);
        return isOnce || time < entry.GetDouble("duration") + offer.Cooldown;
    }
}
