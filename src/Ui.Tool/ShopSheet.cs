/*
 * Plays one painted game through the shop and collects a picture at each stop, then saves them as
 * one sheet. Draw fixes the order, and the steps depend on it: they share the same player, whose
 * rating, money and offers are changed by console commands, by direct writes and by purchases.
 * OpenBank brings the bank to a section before a picture or a touch. Windows are either opened
 * directly with a context, or reached by touching buttons as a player would.
 */
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Platform.Offers;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Shop;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;

namespace Kesh.Ui.Tool;

/// <summary>Takes pictures of the bank's sections, the offers, the chests, and the steps of a purchase.</summary>
internal sealed class ShopSheet(int width, int height, string language) : GameSheet(width, height, language)
{
    /// <summary>A rating in the highest league, so that the bank's section of chests is complete.</summary>
    private const int Rating = 5000;

    /// <summary>A rating at which the bank sells cards that a player who has just got there doesn't have.</summary>
    private const int QuickRating = 2600;

    /// <summary>Maximum number of days to wait until the bank sells such a card. Usually, one is enough.</summary>
    private const int MaxDays = 30;

    private Storage Storage => User.Storage;

    public static void Draw(string picture, string language, int width, int height)
    {
        using var sheet = new ShopSheet(width, height, language);
        // The poor player must come first, because the later steps raise the rating and the money
        // and nothing lowers the rating again.
        sheet.Run("set_rating 0", "set_money 1 20", "set_money 4 3");
        sheet.DrawBank("a newcomer's");
        sheet.DrawNewCards();
        // DrawNewCards has left the rating at 2600, so it is raised here before the pictures that
        // need the highest league.
        sheet.Run($"set_rating {Rating}", "set_money 1 25000", "set_money 4 120", "set_money 2 125000");
        sheet.DrawOffers();
        sheet.DrawBank("a rich player's");
        sheet.DrawPopups();
        sheet.DrawPlainChests();
        sheet.DrawChests();
        sheet.DrawPurchases();
        sheet.Save(picture);
    }

    /// <summary>
    /// Counts only active items, from zero, so index 2 is the third one that is switched on. Throws
    /// if there are fewer.
    /// </summary>
    private static ReferenceView ItemOf(Window window, ContainerRole role, int index) =>
        window.GetContainer(role)!.Instances.Where(static item => item.ActiveSelf).ElementAt(index).Get<ReferenceView>()!;

    private void DrawBank(string whose)
    {
        BankSection[] sections =
        [
            BankSection.SpecialOffers, BankSection.Adventures, BankSection.DailyOffers, BankSection.Chests, BankSection.Gems, BankSection.Gold,
        ];
        // The section of adventures is left out while the player's collection of them is empty.
        // The other sections are drawn for each player.
        foreach (var section in sections.Where(section => section != BankSection.Adventures || User.AdventureCollection.Count > 0))
        {
            OpenBank(section);
            Take($"{whose} bank: {section}");
        }
    }

    /// <summary>Takes pictures of a day's offers with cards that the player doesn't have, and of buying one.</summary>
    private void DrawNewCards()
    {
        Run($"set_rating {QuickRating}");
        // The offers are checked before a day is spent, so no time passes if a new card is already
        // on sale. If none turns up within the 30 days, the call of Last below throws and no sheet
        // is saved.
        for (var day = 0; day < MaxDays && !User.DailyOffers.Any(IsNew); day++)
        {
            Painted.Pass(TimeSpan.FromDays(1));
            OpenBank(BankSection.DailyOffers);
        }

        Take("new cards");
        var state = User.DailyOffers.Last(IsNew);
        var purchase = new PurchaseConfirmContext { ItemToPurchase = Storage.Offers[state.OfferId], Bonus = state.Bonus };
        Show(ScreenType.PopupConfirmPurchase, purchase, "buying a new card");

        // An offer without a card gives null here and doesn't count as new.
        bool IsNew(DailyOffersState state) => state.Bonus.DataAsCard?.CardId is { } card && !User.HasCard(card.Id);
    }

    /// <summary>Takes pictures of the offers' windows, and one of the home screen with its offers.</summary>
    private void DrawOffers()
    {
        // Daily offers belong to the bank's own section, and those marked NoGive are left out too.
        foreach (var offer in Storage.Offers.Values.Where(static offer => !offer.TypeIsBankDaily && !offer.NoGive).ToList())
        {
            // Other offers are removed so that the player holds just the one being drawn. The keys
            // are copied first, because the loop changes the collection that they come from.
            foreach (var other in User.Offers.Keys.ToList())
            {
                User.Offers.Remove(other);
            }

            Run($"add_offer_by_id {offer.Id}");
            Painted.Game.Until(() => User.Offers.ContainsKey(offer.Id), $"offer {offer.Id}");
            var info = User.Offers[offer.Id];
            // The window may already have opened by itself when the offer was added, so it is
            // opened only if that hasn't happened.
            if (!info.GetOfferScreenType().IsOpened())
            {
                info.GetOfferScreenType().Open(info);
            }

            Take($"{info.GetOfferScreenType()}: {offer.Title}", 1.5f);
            if (info is AdOfferInfo video)
            {
                (video.AdCount, video.AdUpdateTime) = (1, Painted.Game.Get<ServerTime>().UtcNow);
                // The count and time were set directly on the offer while its window is open, so
                // this second picture shows it without playing a video.
                Take("after the first video", 1.5f);
            }

            info.GetOfferScreenType().Close();
        }

        MainMenuTabs.Home.Activate();
        Take("home with its offers", 2f);
    }

    private void DrawPopups()
    {
        Show(ScreenType.EventQuest, null, "the fair");
        Show(ScreenType.PremiumPassOffer, null, "the pass");
        // The pattern asks for an item paid with the game's own money whose bonus is exactly one
        // element of money. The next line relies on this when it reads Elements[0].
        var heap = Storage.MobileBankItems.Values.First(static item => item.PriceIsInGame && item.BonusBuy?.Elements is [{ Data.DataIsMoney: true }]);
        Show(ScreenType.PopupConfirmPurchase, new PurchaseConfirmContext { ItemToPurchase = heap, Bonus = heap.BonusBuy!.Elements[0].Data }, "a heap of money");
        foreach (var money in new[] { MoneyId.Gold, MoneyId.Gems })
        {
            // Opens the window directly with a made-up price instead of trying to buy something,
            // so the picture doesn't depend on how much the player owns.
            Show(
                ScreenType.PopupNotEnoughResources,
                new NotEnoughResourcesContext(new PurchaseInfo(Storage.GetMoneyType((int)money), 12345), null), $"too little {money}");
        }

        // Pairs each daily offer of the player with its entry in the storage, because the window
        // needs the item from one and the bonus from the other.
        foreach (var (state, offer) in User.DailyOffers.Select(state => (state, Storage.Offers[state.OfferId]))
            .Where(static deal => deal.state.Bonus.DataIsCard))
        {
            Show(ScreenType.PopupConfirmPurchase, new PurchaseConfirmContext { ItemToPurchase = offer, Bonus = state.Bonus }, $"cards: {offer.Title}");
        }
    }

    /// <summary>Takes a picture of each chest with a price, as the bank's daily offers sell them.</summary>
    private void DrawPlainChests()
    {
        // Here the lootbox only has to be the first element, and others may follow. This one offer
        // stands in as the purchase for every chest below, so the pictures differ by chest and not
        // by offer.
        var offer = Storage.Offers.Values.First(static offer => offer.TypeIsBankDaily && offer.BonusId?.Elements is [{ Data.DataIsLootbox: true }, ..]);
        OpenBank(BankSection.DailyOffers);
        foreach (var chest in Storage.Lootboxes.Values)
        {
            var context = new LootboxWindowContext
            {
                Lootbox = chest, League = Storage.FindMyLeague(User), ItemToPurchase = offer, HasPremium = true, LineUnlocked = true,
            };
            Show(ScreenType.Lootbox, context, $"{chest.Title}: what it may contain");
        }
    }

    /// <summary>
    /// Draws each chest that the player may buy: with too little money, with enough, right after
    /// buying it, and at each step of opening it.
    /// </summary>
    private void DrawChests()
    {
        foreach (var item in MobileBankItems.GetChestItemsAllowed(Storage, User))
        {
            OpenBank(BankSection.Chests);
            // The balances are set anew for each chest, because the purchase of the one before has
            // changed them.
            User.Gems.Value = User.Keys.Value = 5;
            ShowChest(item, "too poor");
            User.Gems.Value = 25000;
            User.Keys.Value = 120;
            ShowChest(item, "rich");
            // ShowChest closes the window after its picture, so it has to be opened again before
            // the button can be touched.
            Open(item);
            Painted.Game.Step(0.6f);
            Painted.Touch(Window.GetWindow(item.GetLootboxScreenType())!.GetButton(ButtonRole.Purchase)!.Button.Node);
            Painted.Game.Until(() => ScreenType.Reward.IsOpened(), "the chest");
            Take($"{item.Title}: bought", 1.5f);
            // Goes on until the reward window closes, but for 11 steps at most, so that a window
            // that stays open can't hang the tool.
            for (var step = 1; ScreenType.Reward.IsOpened() && step < 12; step++)
            {
                var window = Window.GetWindow(ScreenType.Reward)!;
                // Read again in each step, because a click can finish the chest or bring the
                // window into another state.
                var isPaid = User.BankLootboxesInProgress.ContainsKey(item.Id);
                // Two states of a paid chest wait for a choice: in Shake the left card is taken,
                // in ReplacementChest the first active item. Otherwise a click on the overlay
                // moves the window on.
                var next = isPaid && window.LastState == StateRole.Shake ? window.GetInnerRef(InnerRefRole.ChoiceLeftCard)!.GetButton(ButtonRole.Item)
                    : isPaid && window.LastState == StateRole.ReplacementChest
                        ? ItemOf(window, ContainerRole.ReplacementChestContainer, 0).GetButton(ButtonRole.Item)
                    : window.GetButton(ButtonRole.Overlay);
                next!.Button.Click();
                Take($"{item.Title}: step {step}", 2f);
            }
        }

        void ShowChest(MobileBankItems item, string who)
        {
            Open(item);
            Take($"{item.Title}: {who}", 1f);
            item.GetLootboxScreenType().Close();
        }

        // Unlike the context in DrawPlainChests, this one has a callback that raises the purchase
        // event. Without it, touching the button would have nothing to call.
        void Open(MobileBankItems item) => item.GetLootboxScreenType().Open(new LootboxWindowContext
        {
            Lootbox = item.GetLootbox(), League = Storage.FindMyLeague(User), ItemToPurchase = item, HasPremium = true, LineUnlocked = true,
            ConfirmCallback = static wish => Streams.Raise(UiEvent.BuyConsumableBankItem, wish),
        });
    }

    private void DrawPurchases()
    {
        OpenBank(BankSection.Gems);
        var bank = Window.GetWindow(ScreenType.Bank)!;
        // Touches the third visible item of gems. The window is looked up only after OpenBank, and
        // the same one is used again for the second purchase below.
        Painted.Touch(ItemOf(bank, ContainerRole.Gems, 2).GetButton(ButtonRole.Select)!.Button.Node);
        Painted.Game.Until(() => ScreenType.PhoneStore.IsOpened(), "the till");
        Take("the till");
        Painted.Touch(Window.GetWindow(ScreenType.PhoneStore)!.GetButton(ButtonRole.Ok)!.Button.Node);
        // The short time catches the purchase under way. The two seconds after it let it finish
        // before the next touch.
        Take("sugar on its way", 0.6f);
        Painted.Game.Step(2f);
        // The same item is touched a second time, and this time the picture is of the alert, which
        // is closed afterwards.
        Painted.Touch(ItemOf(bank, ContainerRole.Gems, 2).GetButton(ButtonRole.Select)!.Button.Node);
        Take("an empty pocket", 1.5f);
        ScreenType.PopupAlert.Close();
    }

    private void OpenBank(BankSection section)
    {
        // Going home first makes the bank's tab open afresh with the wanted section, even if the
        // bank is already showing another one. The steps give both changes of tab time to play.
        MainMenuTabs.Home.Activate();
        Painted.Game.Step(0.5f);
        MainMenuTabs.Bank.Activate(new MainMenuTabsEx.BankMenuTabContext { Section = section });
        Painted.Game.Step(1f);
    }
}
