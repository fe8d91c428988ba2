using Kesh.Content.Economy;
using static Kesh.Content.Economy.Bonus;
using static Kesh.Content.Economy.RestrictionType.Restriction;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Compares prices. Nothing may cost far more than it is worth, discounts must be true, players must be able to use
/// what they buy, and no purchase may pay for itself.
/// </summary>
internal static class PriceRules
{
    private const double GemsForGold = 0.1;

    /// <summary>
    /// Highest price, as a multiple of the worth. Authors may run a dear shop, but a higher price must be a slip.
    /// </summary>
    private const int HighestMarkup = 3;

    /// <summary>
    /// Maximum nesting depth of bundles and chests, as on the server. Guards against a bundle that contains itself.
    /// </summary>
    private const int MaxNesting = 8;

    /// <summary>
    /// Allowed difference between the stated discount and the real one, in percentage points. It leaves room for round
    /// prices.
    /// </summary>
    private const double Tolerance = 2;

    public static void Check(Storage storage, RuleReport report)
    {
        foreach (var item in storage.MobileBankItems.Values)
        {
            var worth = Sum(item.BonusBuy, reward => FindWorth(storage, reward, FindLeague(item.Conditions)));
            CheckMarkup(report, item, PriceOf(item.PriceAsInGame), worth);
            CheckReturn(storage, report, item, item.PriceAsInGame, item.BonusBuy, item.Conditions);
        }

        CheckPacks(storage, report);
        foreach (var offer in storage.Offers.Values)
        {
            var conditions = (FindChain(storage, offer) ?? offer).Conditions;
            CheckOffer(storage, report, offer, FindLeague(conditions));
            CheckReturn(storage, report, offer, offer.PriceAsInGame, offer.BonusId, conditions);
        }
    }

    private static void CheckMarkup(RuleReport report, object place, double price, double worth) => report.That(
        !(price > HighestMarkup * worth), place,
        $"This costs {price:0} gems, but what it holds is worth {worth:0} in its lowest league: the most is {HighestMarkup} times as much");

    /// <summary>
    /// Checks that a purchase costs more of its currency than it gives back on average. Otherwise it would cost
    /// nothing.
    /// </summary>
    private static void CheckReturn(Storage storage, RuleReport report, object place, Money? price, Bonuses? sold, Restrictions conditions)
    {
        if (price is not { Data: { Money: > 0, MoneyType: { } currency } })
        {
            return;
        }

        foreach (var league in storage.SortedLeagues.Where(league => IsOpen(conditions.Data, league)))
        {
            var returned = FindReturn(sold, currency, league, 0);
            report.That(returned < price.Data.Money, place,
                $"In league {league.Ord} this gives back {returned:0} of the {price.Data.Money} that it costs: buying it again and again would pay");
        }
    }

    private static void CheckPacks(Storage storage, RuleReport report)
    {
        var packs = storage.MobileBankItems.Values
            .Where(static item => item is { BonusBuy.Elements: [{ Data.Data: BonusMoney }], PriceAsInGame: not null })
            .Select(static item => (Item: item, Money: item.BonusBuy!.Elements[0].Data.DataAsMoney!))
            .GroupBy(static pack => (pack.Money.MoneyType, pack.Item.PriceAsInGame!.Data.MoneyType));
        foreach (var sizes in packs.Select(static kind => kind.OrderBy(static pack => pack.Money.Money).ToList()))
        {
            foreach (var (small, large) in sizes.Zip(sizes.Skip(1)))
            {
                report.That(UnitPrice(large) <= UnitPrice(small), large.Item, "Who takes more of a currency pays no more for each piece");
            }
        }

        static double UnitPrice((MobileBankItems Item, BonusMoney Money) pack) => (double)pack.Item.PriceAsInGame!.Data.Money / pack.Money.Money;
    }

    private static void CheckOffer(Storage storage, RuleReport report, Offers offer, int league)
    {
        var unlocked = storage.SortedLeagues.Where(other => other.Ord <= league).SelectMany(static other => other.Cards)
            .Select(id => storage.Cards.GetValueOrDefault(id)).ToHashSet();
        foreach (var cards in offer.BonusId?.Elements.Select(static element => element.Data.Data).OfType<BonusCard>() ?? [])
        {
            // Don't check bundles from which only one reward is drawn. Daily offers use such bundles, and the server
            // leaves out cards that the player hasn't unlocked.
            report.That(offer.BonusId!.Behaviour == Bonuses.BehaviourE.weight
                    || (cards.CardId != null ? unlocked.Contains(cards.CardId) : unlocked.Any(card => card?.Rarity == cards.Rarity)), offer,
                $"In league {league}, where this is sold, players don't have such cards yet");
        }

        var (price, worth) = (PriceOf(offer.PriceAsInGame), Sum(offer.BonusId, reward => FindPrice(storage, reward) ?? FindWorth(storage, reward, league)));
        report.That(!(price <= 0) || offer.Discount == 0, offer, $"What is free has no \"discount\": a price is missing, or it isn't {offer.Discount}");
        CheckMarkup(report, offer, price, worth);
        if (price > 0 && !double.IsNaN(worth))
        {
            report.That(price <= worth || !offer.BonusId!.Elements.TrueForAll(element => FindPrice(storage, element.Data) != null), offer,
                $"The bank sells the same for {worth:0} gems: an offer must not cost more");
            var saved = Math.Max(0, 100 * (1 - (price / worth)));
            report.That(Math.Abs(saved - offer.Discount) <= Tolerance, offer,
                $"Without the offer this would cost {worth:0} gems: \"discount\" says {offer.Discount}, but it is {saved:0}");
        }
    }

    private static Offers? FindChain(Storage storage, Offers step) =>
        storage.Offers.Values.FirstOrDefault(offer => offer.TypeAsChain?.List.Contains(step.Id) == true);

    /// <summary>Returns the highest minimum league among the conditions; 1 if there is none.</summary>
    private static int FindLeague(Restrictions conditions) => Math.Max(1, conditions.Data.SelectMany(static restriction => restriction.Data.Conditions)
        .Select(static condition => condition.ConditionIsLeague ? condition.ConditionAsLeague!.Min : 0).DefaultIfEmpty().Max());

    /// <summary>
    /// Whether players of the league can meet the restrictions. Only conditions on the league are checked.
    /// </summary>
    private static bool IsOpen(List<RestrictionType> restrictions, Leagues league)
    {
        return restrictions.TrueForAll(restriction => restriction.Data.CheckType == ConditionCheckTypesE.or
            ? restriction.Data.Conditions.Exists(MayPass)
            : restriction.Data.Conditions.TrueForAll(MayPass));

        bool MayPass(ConditionStruct condition) =>
            !condition.ConditionIsLeague
            || RestrictionChecker.CheckBounds(league.Ord, condition.ConditionAsLeague!.Min, condition.ConditionAsLeague.Max) != condition.Invert;
    }

    /// <summary>
    /// Returns how much of a currency the bundle gives on average to players of a league who don't need any more cards.
    /// They get gold instead: as much as the cards are worth in gems.
    /// </summary>
    private static double FindReturn(Bonuses? bundle, MoneyType currency, Leagues league, int depth)
    {
        if (bundle == null || depth >= MaxNesting)
        {
            return 0;
        }

        var elements = bundle.Elements.FindAll(element => IsOpen(element.Restrictions, league));
        return elements.Sum(element => FindReturn(element.Data, currency, league, depth + 1) * bundle.Behaviour switch
        {
            Bonuses.BehaviourE.weight => element.Chance / Math.Max(1d, elements.Sum(static other => other.Chance)),
            Bonuses.BehaviourE.chance => Math.Min(1, element.Chance / 100d),
            _ => 1,
        });
    }

    private static double FindReturn(Bonus reward, MoneyType currency, Leagues league, int depth)
    {
        switch (reward.Data)
        {
            case BonusMoney money:
                return money.MoneyType == currency ? money.Money : 0;
            case BonusCard cards:
                return FindReturn(cards.CardId?.Rarity ?? FindRarity(league.Storage, cards.Rarity, league.Ord), currency) * cards.Count;
            case BonusAnotherBonus other:
                return Math.Max(1, other.Count) * FindReturn(other.Bonus, currency, league, depth);
            case BonusLootbox { LootboxId: { } chest } when depth < MaxNesting:
                var drop = chest.DropCards.Find(drop => drop.LeagueId == league) ?? chest.DropCards.LastOrDefault();
                return drop == null
                    ? 0
                    : drop.Money.Sum(money => money.Data.MoneyType == currency ? money.Data.Money : 0)
                    + drop.Cards.Sum(cards =>
                        FindReturn(FindRarity(league.Storage, cards.Rarity, league.Ord), currency) * cards.Count * Math.Min(1, cards.Chance))
                    + drop.Bonus.Sum(inner => FindReturn(inner, currency, league, depth + 1));
            default:
                return 0;
        }
    }

    /// <summary>Returns how much of a currency a player gets for one copy of a card that they don't need.</summary>
    private static int FindReturn(Content.Battle.CardRarity? rarity, MoneyType currency) =>
        currency.Code == (int)MoneyId.Gold && rarity != null ? rarity.Worth : 0;

    /// <summary>Returns the price in gems, or NaN if there is no price or its currency has no value in gems.</summary>
    private static double PriceOf(Money? price) => price == null ? double.NaN : price.Data.Money * WorthOf(price.Data.MoneyType);

    private static double WorthOf(MoneyType? type) => (MoneyId?)type?.Code switch { MoneyId.Gems => 1, MoneyId.Gold => GemsForGold, _ => double.NaN };

    private static double Sum(Bonuses? bundle, Func<Bonus, double> worth) =>
        bundle is { Behaviour: not (Bonuses.BehaviourE.weight or Bonuses.BehaviourE.chance) }
            ? bundle.Elements.Sum(element => worth(element.Data))
            : double.NaN;

    /// <summary>
    /// Returns the price in gems of the bank's item that contains only this chest or amount of a currency; null if
    /// there is none.
    /// </summary>
    private static double? FindPrice(Storage storage, Bonus reward) => storage.MobileBankItems.Values
        .Where(item => item.BonusBuy is { Elements: [var only] } && reward.Data switch
        {
            BonusLootbox chest => only.Data.DataAsLootbox?.LootboxId == chest.LootboxId,
            BonusMoney money => only.Data.DataAsMoney is { } sold && sold.MoneyType == money.MoneyType && sold.Money == money.Money,
            _ => false,
        })
        .Select(static item => (double?)PriceOf(item.PriceAsInGame)).FirstOrDefault(static price => price > 0);

    private static double FindWorth(Storage storage, Bonus reward, int league) => reward.Data switch
    {
        BonusMoney money => money.Money * WorthOf(money.MoneyType),
        BonusCard cards => cards.Count * WorthOfCard(cards.CardId?.Rarity ?? cards.Rarity),
        BonusLootbox { LootboxId: { } chest } when chest.DropCards.Find(drop => drop.LeagueId?.Ord == league) is { } drop =>
            drop.Money.Sum(static money => PriceOf(money)) + drop.Bonus.Sum(inner => FindWorth(storage, inner, league))
            + drop.Cards.Sum(cards => cards.Count * Math.Min(1, cards.Chance) * WorthOfCard(FindRarity(storage, cards.Rarity, league))),
        _ => double.NaN,
    };

    private static double WorthOfCard(Content.Battle.CardRarity? rarity) => rarity is { Worth: > 0 } ? rarity.Worth : double.NaN;

    /// <summary>
    /// Returns the rarity of the random cards that players of a league get. It is lower than the given one if they
    /// haven't unlocked such cards.
    /// </summary>
    private static Content.Battle.CardRarity? FindRarity(Storage storage, Content.Battle.CardRarity? rarity, int league) => storage.SortedLeagues
        .Where(other => other.Ord <= league).SelectMany(static other => other.Cards).Select(id => storage.Cards.GetValueOrDefault(id)?.Rarity)
        .Where(other => other?.SortOrder <= rarity?.SortOrder).MaxBy(static other => other!.SortOrder);
}
