using System.Globalization;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Rewards;

namespace Kesh.Server.Shop;

/// <summary>
/// The bank's daily offers, at most one of each group. Their contents are drawn in advance, so that players see what
/// they buy.
/// </summary>
internal sealed class DailyOffers(Player player, Storage storage)
{
    private const string DrawnAt = "dailyOffersDrawTime";

    private List<Amf> Places => player.Map("dailyOffers").ToList();

    public void Renew(DateTimeOffset now)
    {
        var due = now.UtcDateTime.Date + storage.OffersSettings.ResetMinutes;
        due = due > now.UtcDateTime ? due.AddDays(-1) : due;
        if (player.State.GetDouble(DrawnAt) < (due - DateTime.UnixEpoch).TotalSeconds)
        {
            Draw(now, kept: []);
        }
        else if (!Places.TrueForAll(IsCurrent))
        {
            // Authors have removed or changed some of the offers. Draw others in their places.
            Draw(now, Places.FindAll(IsCurrent));
        }
    }

    /// <summary>
    /// Draws the day's offers again. Free offers stay, because otherwise the player could get several gifts a day.
    /// </summary>
    public void DrawAgain(DateTimeOffset now) =>
        Draw(now, Places.FindAll(place => FindOffer(place)?.PriceAsInGame is { Data.Money: 0 }));

    private Offers? FindOffer(Amf place) => storage.Offers.GetValueOrDefault(place.GetInt("offerId")) is { TypeIsBankDaily: true } offer ? offer : null;

    /// <summary>
    /// Whether the offer has been bought or still sells what was drawn for it. Otherwise, the player could pay the
    /// offer's new price for its old contents.
    /// </summary>
    private bool IsCurrent(Amf place) => FindOffer(place) is { } offer
        && (place.GetBool("bought") || (Exists(place["bonusElement"])
            && offer.BonusId!.Elements.Exists(element => CanBecome(element.Data, new Bonus(storage, place["bonusElement"])))));

    /// <summary>Whether the content still has the card or the chest that was drawn.</summary>
    private bool Exists(Amf drawn) => drawn.GetString("choice") switch
    {
        "card" => storage.Cards.ContainsKey(drawn.GetInt("cardId")),
        "lootbox" => storage.Lootboxes.ContainsKey(drawn.GetInt("lootboxId")),
        _ => true,
    };

    /// <summary>Whether <see cref="Describe"/> could have made one reward of the other.</summary>
    private static bool CanBecome(Bonus reward, Bonus drawn) => (reward.Data, drawn.Data) switch
    {
        (Bonus.BonusMoney money, Bonus.BonusMoney other) =>
            (money.MoneyType, money.Money, money.IgnoreCap) == (other.MoneyType, other.Money, other.IgnoreCap),
        (Bonus.BonusLootbox chest, Bonus.BonusLootbox other) => chest.LootboxId == other.LootboxId,
        (Bonus.BonusCard cards, Bonus.BonusCard { CardId: { } card } other) =>
            cards.Count == other.Count && card == (cards.CardId ?? card) && card.Rarity == (cards.Rarity ?? card.Rarity),
        _ => false,
    };

    /// <summary>
    /// Whether the offer only contains gold. Players who have finished all cards can't spend any more of it.
    /// </summary>
    private static bool IsOnlyGold(Offers offer) => offer.BonusId!.Elements.TrueForAll(
        static element => element.Data.Data is Bonus.BonusMoney { MoneyType.Code: (int)MoneyId.Gold });

    private void Draw(DateTimeOffset now, List<Amf> kept)
    {
        var (before, today) = (Places, kept.ToList());
        var offers = storage.Offers.Values.Where(offer => offer.TypeIsBankDaily && player.Satisfies(offer.Conditions.Data, now)
            && !(IsOnlyGold(offer) && player.HasFinishedCards)).ToArray();
        Random.Shared.Shuffle(offers);
        var places = Amf.NewArray();
        foreach (var group in offers.GroupBy(static offer => offer.GroupId).OrderBy(static group => group.Key))
        {
            var place = kept.Find(place => FindOffer(place)!.GroupId == group.Key)
                ?? group.OrderBy(offer => before.Exists(place => place.GetInt("offerId") == offer.Id)).Select(Fill)
                    .FirstOrDefault(static place => place != null);
            if (place != null)
            {
                places[(places.AssocSize() + 1).ToString(CultureInfo.InvariantCulture)] = place;
                today.Add(place);
            }
        }

        player.State["dailyOffers"] = places;
        player.State[DrawnAt] = (double)now.ToUnixTimeSeconds();

        // Returns null if the player has no use for any of the offer's rewards.
        Amf? Fill(Offers offer)
        {
            var elements = new RewardGiver(player, storage, now).Choose(offer.BonusId!, element => Describe(element.Data, today, before) != null);
            return elements.FirstOrDefault() is { } chosen
                ? new Amf { ["offerId"] = offer.Id, ["bought"] = 0, ["bonusElement"] = Describe(chosen.Data, today, before)! }
                : null;
        }
    }

    private Amf? Describe(Bonus reward, List<Amf> today, List<Amf> before) => reward.Data switch
    {
        Bonus.BonusMoney { MoneyType: { } type } money => new Amf
        {
            ["choice"] = "money", ["moneyType"] = type.Code, ["money"] = money.Money, ["ignoreCap"] = money.IgnoreCap ? 1 : 0,
        },

        // The offers and their prices follow the current rating, so the chest does too. Otherwise it would follow the
        // highest one, and contain more than it costs for players who have fallen back.
        Bonus.BonusLootbox { LootboxId: { } chest } => new Amf
        {
            ["choice"] = "lootbox", ["lootboxId"] = chest.Id, ["leagueId"] = storage.FindLeagueByRating(player.Rating)?.Id ?? 0,
        },
        Bonus.BonusCard cards when FindCard(cards, today, before) is { } card => new Amf { ["choice"] = "card", ["cardId"] = card.Id, ["count"] = cards.Count },
        _ => null,
    };

    /// <summary>
    /// Returns a card that the player has a use for; if possible, one that isn't in another of today's offers and
    /// wasn't in the previous ones.
    /// </summary>
    private Cards? FindCard(Bonus.BonusCard reward, List<Amf> today, List<Amf> before)
    {
        var choice = (reward.CardId is { } named ? [named] : storage.FindRandomCards(reward.Rarity, player))
            .Where(card => card.Rarity == (reward.Rarity ?? card.Rarity) && player.HasUseFor(card)).ToArray();
        Random.Shared.Shuffle(choice);
        return choice.OrderBy(card => IsIn(today, card)).ThenBy(card => IsIn(before, card)).FirstOrDefault();

        static bool IsIn(List<Amf> offers, Cards card) => offers.Exists(place => place["bonusElement"].GetInt("cardId") == card.Id);
    }
}
