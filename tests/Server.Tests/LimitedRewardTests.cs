/*
 * Checks that a reward with ignoreCap arrives in full when the player can earn no more keys. Each
 * test first changes the bonuses in the loaded content, then puts the price into the player's
 * money, uses up the limit with AddMoney and buys through a command. The keys must be counted
 * after the limit is used up and before the purchase, because the expected result is that count
 * plus 3.
 */
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using static Kesh.Content.Economy.MobileBankItems;

namespace Kesh.Server;

/// <summary>Tests rewards in a currency of which players can only earn a limited amount per day.</summary>
public sealed class LimitedRewardTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each case, so the cases don't share a player.
    /// </summary>
    private readonly TestPlayer _player = new(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));

    public void Dispose() => _player.Dispose();

    /// <summary>Such a chest draws its contents first and gives them later, so the limit could apply twice.</summary>
    [Theory]
    [InlineData(BehaviourE.replace)]
    [InlineData(BehaviourE.choice)]
    [InlineData(BehaviourE.fortune)]
    public void Players_who_have_reached_their_limit_get_what_ignores_it_from_chests_that_open_in_steps(BehaviourE behaviour)
    {
        var (storage, state) = (_player.Storage, _player.State);
        var keys = storage.GetMoneyType((int)MoneyId.Keys)!;
        var item = storage.AddChest(behaviour);
        // Of these two rewards only the 3 keys may arrive. A gain of 0 would mean that the limit
        // also stopped them, and 53 that it was not applied at all.
        AddKeys(3, ignoreCap: true);
        AddKeys(50, ignoreCap: false);
        state["rating"] = state["ratingMax"] = storage.SortedLeagues[^2].Rating;
        state["money"][$"{item.PriceAsInGame!.Data.MoneyType!.Code}"] = item.PriceAsInGame.Data.Money;
        // The huge amount uses up whatever the limit still allows, so the test needs no knowledge
        // of its size.
        new Player(state, storage).AddMoney(keys, int.MaxValue, ignoreCap: false, _player.Clock.Now);
        var before = state["money"].GetInt($"{keys.Code}");

        _player.Ask("purchaseBankItem", ("bankItemId", item.Id));
        // A fortune chest must give its contents on purchase alone, while the other two need this
        // second command.
        if (behaviour != BehaviourE.fortune)
        {
            _player.Ask("bankChestTake", ("bankItemId", item.Id));
        }

        Assert.Equal(before + 3, state["money"].GetInt($"{keys.Code}"));

        void AddKeys(int amount, bool ignoreCap) => item.BonusBuy!.Elements.Add(new Bonuses.Element(storage, new Amf
        {
            ["data"] = new Amf { ["choice"] = "money", ["money"] = amount, ["moneyType"] = keys.Code, ["ignoreCap"] = ignoreCap ? 1 : 0 },
        }));
    }

    [Fact]
    public void Players_who_have_reached_their_limit_get_what_ignores_it_from_daily_offers()
    {
        var (storage, state) = (_player.Storage, _player.State);
        var keys = storage.GetMoneyType((int)MoneyId.Keys)!;
        // All daily offers get the same bonus, so it doesn't matter which of them is in the first
        // slot after the login.
        foreach (var offer in storage.Offers.Values.Where(static offer => offer.TypeIsBankDaily))
        {
            offer.BonusId!.Elements.Clear();
            offer.BonusId.Elements.Add(new Bonuses.Element(storage, new Amf
            {
                ["chance"] = 100,
                ["data"] = new Amf { ["choice"] = "money", ["money"] = 3, ["moneyType"] = keys.Code, ["ignoreCap"] = 1 },
            }));
        }

        _player.LogIn();
        var (slot, place) = state["dailyOffers"].Content.First();
        // An offer without an in-game price needs no payment, so the money then stays as it is.
        if (storage.Offers[place.GetInt("offerId")].PriceAsInGame is { Data: { MoneyType: { } currency, Money: var price } })
        {
            state["money"][$"{currency.Code}"] = price;
        }

        new Player(state, storage).AddMoney(keys, int.MaxValue, ignoreCap: false, _player.Clock.Now);
        var before = state["money"].GetInt($"{keys.Code}");
        _player.Ask("dailyOfferPurchase", ("offerId", place.GetInt("offerId")), ("slotNum", slot));
        Assert.Equal(before + 3, state["money"].GetInt($"{keys.Code}"));
    }
}
