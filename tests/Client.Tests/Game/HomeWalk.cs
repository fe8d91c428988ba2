/*
 * Supplies derived tests with a rich player, a list of windows and a way to reach each of them
 * from the home screen. StartRich comes first, because FindPlaces reads the player and the
 * content. Its sequence is lazy: each entry is built only when the caller asks for it, so it sees
 * what the windows before it have changed. The caller passes an entry's action to Reopen, which
 * first clears away whatever the previous window left behind.
 */
using Kesh.Client.Foundation;
using Kesh.Client.Meta.Features.Adventure;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Meta.Features.Mail;
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Meta.Features.Quests;
using Kesh.Client.Meta.Features.Settings;
using Kesh.Client.Meta.Home;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Platform.Offers;
using Kesh.Client.Platform.Social;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Quests;
using Kesh.Content.Economy;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.Game;

/// <summary>Opens the windows that can appear at home, one after the other.</summary>
public abstract class HomeWalk : DoubleClickFixture
{
    /// <summary>Ids of one offer of each kind: for gems, for money, for videos, and a chain.</summary>
    protected int[] Offers =>
    [
        FindOffer(static offer => offer is { PriceAsInGame.Data.Money: > 0, TypeIsBankDaily: false, NoGive: false }),
        FindOffer(static offer => offer is { PriceIsExternal: true, NoGive: false }),
        FindOffer(static offer => offer.TypeIsAd), FindOffer(static offer => offer.TypeIsChain),
    ];

    /// <summary>Starts the game at home, with a player who has unlocked everything and can pay for it.</summary>
    protected void StartRich()
    {
        StartAtHome();
        RunCommands("set_rating 5200", "set_money 1 1000000", "set_money 2 1000000", "set_money 4 1000000", "set_money 7 1000000");
        // The commands don't act at once, so the method returns only when the new rating has
        // reached the player's data.
        Until(() => User.RatingMax.Value == 5200, "the rating");
    }

    /// <summary>
    /// Returns the windows to try, each with an action that opens it. If several of them have the same name, the
    /// buttons that they share are tried only once.
    /// </summary>
    protected IEnumerable<(string Name, Action Open)> FindPlaces()
    {
        // Nothing to open, because Reopen is already at home when it runs the action.
        yield return ("Home", static () => { });
        yield return ("Deck", static () => MainMenuTabs.Deck.Activate());
        foreach (var section in Enum.GetValues<BankSection>())
        {
            // All sections share one name, so buttons that they have in common are tried once. The
            // quest tabs below have names of their own, such as "Quests, Daily", and are tried
            // separately.
            yield return ("Bank", () => MainMenuTabs.Bank.Activate(new MainMenuTabsEx.BankMenuTabContext { Section = section }));
        }

        foreach (var screen in (ScreenType[])
                 [
                     ScreenType.BattlePass, ScreenType.BpLevelBuy, ScreenType.Community, ScreenType.DailyBonus, ScreenType.EditProfile, ScreenType.EventQuest,
                     ScreenType.LanguageSelection, ScreenType.Leaders, ScreenType.LeadersRewardsList, ScreenType.Leagues, ScreenType.MailList,
                     ScreenType.PhoneSignIn, ScreenType.PopupCancelAccountDeletion, ScreenType.PopupDeleteAccount, ScreenType.PopupLike,
                     ScreenType.PopupPVEUnlocked, ScreenType.PopupRateUs, ScreenType.PopupReview, ScreenType.PremiumPassOffer, ScreenType.SeasonLeagueChest,
                     ScreenType.SelectAvatar, ScreenType.SelectFrame, ScreenType.Settings, ScreenType.UserProfile,
                 ])
        {
            yield return ($"{screen}", () => screen.Open());
        }

        foreach (var tab in new[] { ButtonRole.Daily, ButtonRole.Seasonal, ButtonRole.Challenge })
        {
            yield return ($"Quests, {tab}", OpenTab);

            // The button exists only once the window is open, so the tab is chosen half a second
            // later, within the same action.
            void OpenTab()
            {
                ScreenType.Quests.Open();
                StepSeconds(0.5f);
                Window.GetWindow(ScreenType.Quests)!.GetButton(tab)!.Button.Click();
            }
        }

        // The copy is needed because the caller may click through windows between two entries. A
        // quest replaced meanwhile would otherwise change the collection during the loop.
        foreach (var quest in User.GetQuests(QuestInfo.QuestTypeE.Daily).ToList())
        {
            yield return Name(ScreenType.PopupReplaceQuest, new ReplaceQuestContext(quest.QuestId));
        }

        foreach (var place in FindQuestions().Concat(FindShops()))
        {
            yield return place;
        }
    }

    private IEnumerable<(string Name, Action Open)> FindQuestions()
    {
        yield return Name(ScreenType.NewLeague, User.Storage.SortedLeagues[1]);
        yield return Name(ScreenType.NewCastleLevel, new NewCastleLevelWindow.Context { NewLevel = 4 });
        yield return Name(ScreenType.CardPopupWithTopPanel, new CardWindowContext { CardInfo = User.AvailCards[0], FullMode = true });
        yield return Name(ScreenType.RandomCardsPopup, User.AvailCards[0].Card!.Rarity!);
        // Needs at least one letter in the mailbox at the moment when this entry is requested. The
        // entries above likewise need a second league and a first card.
        yield return Name(ScreenType.MailMessage, new MailMessageContext(User.MailBox[0]));
        yield return Name(ScreenType.PopupTwoOptions, new TwoOptionsWindow.Context { StateRole = StateRole.SocialLogOut, SocNet = SocialNets.Brennic });
        yield return Name(ScreenType.AccountSelect, new AccountSelectWindow.Context
        {
            SocialUserInfo = new SocialUserInfo { UserId = 1, Nick = "Ann", CastleLevel = 12, Rating = 1234, RegisterTime = 1_700_000_000 },
            SocialNet = SocialNets.Brennic,
        });

        // When this alert closes, another one opens in its place.
        yield return Name(ScreenType.PopupAlert,
            new AlertContext("One", "thing", static () => ScreenType.PopupAlert.Open(new AlertContext("And", "another", null))));
        // The items are copied when the entry is built, whereas the selection below gets a
        // function that lists the decks whenever it is called.
        yield return Name(ScreenType.PveStart, new PveStartWindow.Context([.. User.Items], static _ => { }, static () => { }));
        yield return ("PveSelection", OpenSelection);

        void OpenSelection()
        {
            // Set before each opening, so that rerolls from an earlier visit don't carry over.
            User.AdventureMode.RerollDecksCount = 0;
            ScreenType.PveSelection.Open(new PveSelectionWindow.DecksContext(() => [.. User.Decks], null, static _ => { }, static () => { }));
        }
    }

    private IEnumerable<(string Name, Action Open)> FindShops()
    {
        var storage = User.Storage;
        // The pattern accepts a bonus of exactly one element, which must be money. Items with no
        // bonus or with two elements are passed over, and First throws if none remains.
        var heap = storage.MobileBankItems.Values.First(static item => item.PriceIsInGame && item.BonusBuy?.Elements is [{ Data.DataIsMoney: true }]);
        yield return Name(ScreenType.PopupConfirmPurchase, new PurchaseConfirmContext { ItemToPurchase = heap, Bonus = heap.BonusBuy!.Elements[0].Data });
        yield return Name(ScreenType.PopupNotEnoughResources,
            new NotEnoughResourcesContext(new PurchaseInfo(storage.GetMoneyType((int)MoneyId.Gold), 12345), null));
        foreach (var item in MobileBankItems.GetChestItemsAllowed(storage, User).ToList())
        {
            // The item decides which screen opens, so several chests may share a name. Confirming
            // raises the real purchase event, so a walk that clicks the button can change the
            // player's money and chests.
            yield return Name(item.GetLootboxScreenType(), new LootboxWindowContext
            {
                Lootbox = item.GetLootbox(), League = storage.FindMyLeague(User), ItemToPurchase = item, HasPremium = true, LineUnlocked = true,
                ConfirmCallback = static wish => Streams.Raise(UiEvent.BuyConsumableBankItem, wish),
            });
        }

        var chest = storage.VideoSettings.WinnerChestId!;
        foreach (var type in Enum.GetValues<LootboxWindow.Type>())
        {
            // Built outside the action, so the window gets the same context object each time this
            // entry is opened.
            var context = new LootboxWindowContext { Lootbox = chest, League = chest.DropCards[0].LeagueId, Type = type, IsAfterWon = true };
            yield return ($"Lootbox, {type}", () => ScreenType.Lootbox.Open(context));
        }

        foreach (var id in Offers)
        {
            yield return ($"Offer {id}", () => OpenOffer(id));
        }
    }

    /// <summary>
    /// Throws if the content has no such offer, so a missing kind fails the test instead of being
    /// skipped unnoticed.
    /// </summary>
    private int FindOffer(Func<Offers, bool> isWanted) => User.Storage.Offers.Values.First(isWanted).Id;

    /// <summary>
    /// Opens an offer's popup. Before that, the player gets the offer, because an earlier click may have bought it.
    /// </summary>
    private void OpenOffer(int id)
    {
        RunCommands($"add_offer_by_id {id}");
        // Passes at once if the player still has the offer. The offer is read only afterwards,
        // because it may be a new object.
        Until(() => User.Offers.ContainsKey(id), "the offer");
        var offer = User.Offers[id];
        offer.GetOfferScreenType().Open(offer);
        // Checked without a step in between, so an offer that doesn't open fails here and not
        // later at a missing button.
        Assert.True(offer.GetOfferScreenType().IsOpened());
    }

    /// <summary>
    /// The name is the screen's alone, whatever the context: two daily quests both give
    /// "PopupReplaceQuest". The context is kept and used again if the action runs twice.
    /// </summary>
    private static (string Name, Action Open) Name(ScreenType screen, object context) => ($"{screen}", () => screen.Open(context));

    /// <summary>Returns to the home screen, whatever has happened, and opens the window from there.</summary>
    protected void Reopen(Action open)
    {
        // Raised once, before the wait below, which can't go to the home screen until the phase is
        // Base again.
        if (Project.AppContext.AppPhase.Value == AppPhase.Battle)
        {
            Streams.Raise(UiEvent.FightModeReturnToBase);
        }

        // The condition also acts: it tries to go home each time it is evaluated, because a queued
        // window may open after an earlier attempt.
        Until(
            () =>
            {
                if (Project.AppContext.AppPhase.Value == AppPhase.Base && ScreenType.Home.Exists())
                {
                    UIController.GoBackToScreen(ScreenType.Home);
                    // Going back can end on another tab, such as the deck, where the home screen
                    // exists but isn't open.
                    if (!ScreenType.Home.IsOpened())
                    {
                        MainMenuTabs.Home.Activate();
                    }
                }

                // Being on top isn't enough. A queued screen could still cover home, and locked
                // pointers would swallow the next click.
                return Project.AppContext.TopScreen.Value == ScreenType.Home && !Get<ScreenQueueController>().IsActive && !Stage.Pointers.IsLocked;
            },
            "home");
        open();
        // Gives the window time to appear before the caller looks for its buttons.
        StepSeconds(Rest);
    }
}
