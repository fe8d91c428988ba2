/*
 * Plays through the purchase of single, chain and video offers and compares the player's holdings
 * with what the server knows afterwards. StartRich sets the gems and the rating, and OpenFromHome
 * removes the other offers and opens the wanted one through its slot on the home screen. The tests
 * that buy something end with EndsAsTheServerKnows, which restarts both sides and expects the same
 * holdings. Two other tests change the loaded offers directly to check how the window of a chain
 * behaves.
 */
using System.Numerics;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Shop;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>Buys offers on the home screen. The server must record everything that the player gets.</summary>
public sealed class OfferTests : GameFixture
{
    /// <summary>
    /// Tries both sides of the limit: with one gem less than the price nothing is bought, and with
    /// exactly the price the purchase succeeds.
    /// </summary>
    [Fact]
    public void An_offer_can_be_bought_once_and_only_with_enough_gems()
    {
        StartRich(gems: 0);
        var offer = OpenFromHome(static offer => offer is { TypeIsChain: false, PriceAsInGame.Data.MoneyType.Code: (int)MoneyId.Gems }, ScreenType.PopupOffer);
        var price = offer.PriceAsInGame!.Data.Money;
        RunCommands($"set_money 1 {price - 1}");
        Until(() => User.Gems.Value == price - 1, "not enough gems");
        Press(ScreenType.PopupOffer, ButtonRole.Ok);
        // Nothing is expected to change, so there is no condition to wait for. The time lets a
        // wrong purchase show itself.
        StepSeconds(2f);
        Assert.Equal(price - 1, User.Gems.Value);
        Assert.False(ScreenType.Waiting.IsOpened());
        ScreenType.PopupNotEnoughResources.Close();

        RunCommands($"set_money 1 {price}");
        Until(() => User.Gems.Value == price, "the gems");
        var cards = CountCards();
        Press(ScreenType.PopupOffer, ButtonRole.Ok);
        LookAtRewards();
        WaitFor(ScreenType.Home);
        // The player had exactly the price, so paying leaves 0 and the balance is what the offer
        // itself contains. An offer with 20 gems, for example, leaves 20.
        Assert.Equal(offer.BonusId.Sum(MoneyId.Gems), User.Gems.Value);
        Assert.True(CountCards() > cards);
        Assert.Null(FindSlot(offer.Id));
        EndsAsTheServerKnows();
    }

    [Fact]
    public void The_steps_of_a_chain_offer_can_only_be_taken_in_order()
    {
        StartRich(gems: 1000);
        OpenFromHome(static offer => offer.TypeIsChain, ScreenType.PopupChainOffer);
        // The second step is tried first. It must only open a hint and cost nothing.
        Touch(1);
        Until(() => ScreenType.Hint.IsOpened(), "the hint that the first comes first");
        Assert.Equal(1000, User.Gems.Value);
        foreach (var step in new[] { 0, 1 })
        {
            Until(() => !ScreenType.Hint.IsOpened(), "the end of the hint");
            Touch(step);
            LookAtRewards();
            // The next step can only be taken once this one is no longer collectable.
            Until(() => Step(step).LastState != StateRole.Collectable, "the next step");
        }

        // The prices depend on the content, so the check only demands that the two steps cost
        // something but not everything.
        Assert.InRange(User.Gems.Value, 1, 999);
        Press(ScreenType.PopupChainOffer, ButtonRole.Exit);
        EndsAsTheServerKnows();

        void Touch(int step)
        {
            WaitFor(ScreenType.PopupChainOffer);
            StepSeconds(0.8f);
            Click(Step(step).GetButton(ButtonRole.Pay)!, ButtonRole.Pay);
        }

        static ReferenceView Step(int step) =>
            Window.GetWindow(ScreenType.PopupChainOffer)!.GetContainer(ContainerRole.Items)!.Instances[step].Get<ReferenceView>()!;
    }

    [Fact]
    public void The_window_of_a_chain_offer_closes_when_the_offer_ends_even_if_another_chain_begins()
    {
        StartRich(gems: 1000);
        var chain = OpenFromHome(static offer => offer.TypeIsChain, ScreenType.PopupChainOffer);
        // Turns an ordinary offer into a chain by giving it the type of the open one. When the old
        // offer is then replaced, the window must close instead of continuing with the new chain.
        var next = User.Storage.Offers.Values.First(offer => !offer.NoGive && offer != chain);
        (next.Type, next.StructTypeType) = (chain.Type, chain.StructTypeType);
        User.Offers.Remove(chain.Id);
        User.Offers[next.Id] = new OfferInfo(next.Id, DateTime.MinValue, Clock.GetUtcNow().UtcDateTime.AddDays(1), User.Storage);
        Streams.Raise(UiEvent.OffersUpdated);
        StepSeconds(0.5f);
        Assert.False(ScreenType.PopupChainOffer.IsOpened());
    }

    [Fact]
    public void The_steps_of_a_chain_offer_are_in_order_in_a_wide_window_and_form_a_loop_in_others()
    {
        StartRich(gems: 1000);
        OpenFromHome(static offer => offer.TypeIsChain, ScreenType.PopupChainOffer);
        Press(ScreenType.PopupChainOffer, ButtonRole.Exit);
        var chain = User.Storage.Offers.Values.First(static offer => offer.TypeIsChain);
        // The chain gets four steps with prices in the game's currencies, because the prices are
        // used below to recognize the steps. The list must be set before the offer is created and
        // opened.
        chain.TypeAsChain!.List =
            [.. User.Storage.Offers.Values.Where(static offer => offer is { NoGive: true, PriceIsInGame: true }).Take(4).Select(static offer => offer.Id)];
        User.Offers[chain.Id] = new OfferInfo(chain.Id, DateTime.MinValue, Clock.GetUtcNow().UtcDateTime.AddDays(1), User.Storage);
        ScreenType.PopupChainOffer.Open(User.Offers[chain.Id]);
        var window = WaitFor(ScreenType.PopupChainOffer);
        // Each array tells which step is in which cell: [0, 1, 3, 2] puts step 3 in the third cell
        // and step 2 in the fourth. The narrow size comes twice to check the way back from the
        // wide one too.
        foreach (var (width, height, order) in new (float, float, int[])[] { (562, 1000, [0, 1, 3, 2]), (1600, 900, [0, 1, 2, 3]), (562, 1000, [0, 1, 3, 2]) })
        {
            Stage.Size = new Vector2(width, height);
            StepSeconds(0.1f);
            // A text that isn't a number counts as 0, which matches a step with a price of 0.
            var shown = window.GetContainer(ContainerRole.Items)!.Instances.Where(static cell => cell.ActiveSelf)
                .Select(static cell => cell.Get<ReferenceView>()!.GetInnerRef(InnerRefRole.Button)!.GetText(TextRole.Price))
                .Select(static text => int.TryParse(text!.Value, out var price) ? price : 0);
            Assert.Equal(order.Select(step => User.Storage.Offers[chain.TypeAsChain!.List[step]].PriceAsInGame!.Data.Money), shown);
        }
    }

    [Fact]
    public void Each_video_of_an_offer_is_rewarded_at_once_and_the_last_one_gives_the_rest()
    {
        StartRich(gems: 0);
        var offer = OpenFromHome(static offer => offer.VisualTypeIsVideo, ScreenType.PopupVideoOffer);
        var (gold, needed, before) = (User.Gold.Value, offer.PriceAsAd!.Value, Holdings());
        for (var watched = 1; watched <= needed; watched++)
        {
            // The picture and the button below it do the same.
            var buttons = WaitFor(ScreenType.PopupVideoOffer).Refs.Buttons.FindAll(static button => button.Role == ButtonRole.Play);
            Assert.Equal(2, buttons.Count);
            StepSeconds(0.6f);
            // The remainder alternates between the two buttons: the first video uses the button at
            // index 1, the second the one at index 0.
            Click(buttons[watched % 2], ButtonRole.Play);
            // The expected gold adds up. With 10 per video, the third needs 30 more than at the
            // start. More is accepted, because the last video also gives the rest, which may
            // contain gold.
            var paid = gold + (watched * offer.TypeAsAd!.BonusId.Sum(MoneyId.Gold));
            Until(() => User.Gold.Value >= paid, $"the gold of video {watched}");
            if (watched < needed)
            {
                WaitFor(ScreenType.PopupVideoOffer);
                Assert.Equal(StateRole.Watched, Window.GetWindow(ScreenType.PopupVideoOffer)!.LastState);
                Assert.All(buttons, static button => Assert.False(button.Button.Node.IsActive));
                // The next video is only offered after the cooldown, so the clock moves one second
                // past it.
                Pass(TimeSpan.FromSeconds(offer.TypeAsAd!.AdCooldown + 1));
                StepSeconds(2f);
            }
        }

        LookAtRewards();
        WaitFor(ScreenType.Home);
        // If the videos had only given their own gold, the holdings would equal this tuple. The
        // difference proves that the last one gave more.
        Assert.NotEqual((gold + (needed * offer.TypeAsAd!.BonusId.Sum(MoneyId.Gold)), before.Gems, before.Keys, before.Cards), Holdings());
        Assert.Null(FindSlot(offer.Id));
        EndsAsTheServerKnows();
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private void StartRich(int gems)
    {
        StartAtHome();
        RunCommands($"set_money 1 {gems}");
        var rating = User.Storage.SortedLeagues[^2].Rating;
        RunCommands($"set_rating {rating}");
        Until(() => User.RatingMax.Value == rating && User.Gems.Value == gems, "rating and gems");
        HearAll();
        StepSeconds(2f);
    }

    /// <summary>
    /// Opens the first offer of a kind from the home window. There is only room for a few, so the player has no others.
    /// </summary>
    private Offers OpenFromHome(Func<Offers, bool> which, ScreenType popup)
    {
        // The matching offer must exist, or First throws. The offers are copied into a list first,
        // so removing the others doesn't disturb the loop. The event then makes the home screen
        // show what is left.
        WaitFor(ScreenType.Home);
        StepSeconds(1f);
        var offers = User.GetOrderedOffers(popupSorting: false).ConvertAll(static offer => offer.OfferStatic!);
        var offer = offers.First(which);
        offers.ForEach(other => _ = other == offer || User.Offers.Remove(other.Id));
        User.AdventureCollection.Clear();
        Streams.Raise(UiEvent.OffersUpdated);
        StepSeconds(0.5f);
        Click(FindSlot(offer.Id)!.GetButton(ButtonRole.Bank)!, ButtonRole.Bank);
        WaitFor(popup);
        return offer;
    }

    /// <summary>
    /// Looks on both sides of the home window and skips inactive slots. A slot carries the offer's
    /// ID as text, and the result is null if the offer isn't shown.
    /// </summary>
    private static ReferenceView? FindSlot(int offer)
    {
        var home = Window.GetWindow(ScreenType.Home)!;
        return home.GetContainer(ContainerRole.LeftItems)!.Instances.Concat(home.GetContainer(ContainerRole.RightItems)!.Instances)
            .Where(static slot => slot.ActiveSelf).Select(static slot => slot.Get<ReferenceView>()!).FirstOrDefault(slot => slot.RefId == $"{offer}");
    }

    /// <summary>
    /// The server is restarted as well, so the holdings must come from what it has stored and not
    /// from its memory. The pause before gives the last messages time to arrive.
    /// </summary>
    private void EndsAsTheServerKnows()
    {
        StepSeconds(2f);
        var before = Holdings();
        EndGame();
        KillServer();
        StartServer();
        StartAtHome();
        Assert.Equal(before, Holdings());
        Assert.Empty(Errors);
    }

    private (int Gold, int Gems, int Keys, int Cards) Holdings() => (User.Gold.Value, User.Gems.Value, User.Keys.Value, CountCards());
}
