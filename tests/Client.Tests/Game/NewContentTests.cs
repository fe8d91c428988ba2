/*
 * Runs the game against a server that is stopped, given changed content and started again, and
 * checks when the game reloads and what the player pays. StartRich logs in, hands out money and
 * then begins to count reload requests and searches in _reloads and _searches. Restart calls Pack
 * between stopping and starting the server, mostly with DoublePrices, so the tests expect a price
 * to be either p or 2p. PressAfterRestart clicks before the game can react, and the waiting
 * helpers then check the outcome. Prices and balances are read live from the user's current data,
 * so a test must copy them before a restart to compare them later.
 */
using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Tests.Game.Online;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Changes;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Net.Connection;
using Kesh.Server;
using Kesh.Simulation.Definitions;
using R3;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// A host changes the content and restarts the server while a friend's game is open. The game loads the new content
/// before its player can pay or miss anything.
/// </summary>
public sealed class NewContentTests : GameFixture
{
    /// <summary>
    /// Holds the two subscriptions that increase the counters. Dispose ends them.
    /// </summary>
    private readonly CompositeDisposable _watch = [];
    /// <summary>
    /// Number of calls to Pack. It gives the manifests a different time after each call.
    /// </summary>
    private int _packed;

    /// <summary>Number of requests to reload the game since <see cref="StartRich"/>.</summary>
    private int _reloads;

    /// <summary>Number of searches for an opponent since <see cref="StartRich"/>.</summary>
    private int _searches;

    /// <summary>The price that the game shows for the cheapest gold.</summary>
    private int Price => Gold.PriceAsInGame!.Data.Money;

    /// <summary>
    /// Picks the cheapest item that costs gems and gives nothing but one amount of money. It is
    /// searched for again on each access, so after a reload it comes from the new content. Doubling
    /// keeps the order of the prices, so the comparison with 2p still concerns the same cheapest
    /// price.
    /// </summary>
    private MobileBankItems Gold => User.Storage.MobileBankItems.Values.Where(static item =>
        item.PriceAsInGame?.Data is { Money: > 0, MoneyType.Code: (int)MoneyId.Gems } && item.BonusBuy?.Elements is [{ Data.DataIsMoney: true }])
        .MinBy(static item => item.PriceAsInGame!.Data.Money)!;

    private int StagePrice => User.Storage.BattlePassSettings.StageCost.Data.Money;

    private int Gems => User.Gems.Value;

    /// <summary>
    /// The first click still carries the old price p, so it costs nothing and leads to one reload.
    /// The second is made at the price that is now shown, so it takes exactly 2p and causes no
    /// other reload.
    /// </summary>
    [Fact]
    public void Nothing_is_bought_for_a_price_that_the_player_hasnt_seen()
    {
        StartRich();
        var (price, gems) = (Price, Gems);
        Confirm();
        PressAfterRestart(ScreenType.PopupConfirmPurchase, ButtonRole.Purchase);
        // Only the end of the text is compared, so the alert may say something else before the
        // notice.
        Assert.EndsWith(User.Storage.GetPhrase(OutdatedPriceNotice.Phrase), WaitFor(ScreenType.PopupAlert).GetText(TextRole.Description)!.Value);
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        HearAll();
        Assert.Equal((1, gems, 2 * price), (_reloads, Gems, Price));

        Confirm();
        Press(ScreenType.PopupConfirmPurchase, ButtonRole.Purchase);
        // This wait ends at any change of the balance. The next line checks the exact amount.
        Until(() => Gems != gems, "the gold");
        Assert.Equal((1, gems - (2 * price)), (_reloads, Gems));
    }

    [Fact]
    public void Stages_of_the_pass_and_upgrades_cost_nothing_if_their_price_has_changed()
    {
        StartRich();
        // One snapshot serves both halves of the test, because a refused purchase must leave
        // everything as it was.
        var (before, price) = (Everything(), StagePrice);
        ScreenType.BpLevelBuy.Open();
        PressAfterRestart(ScreenType.BpLevelBuy, ButtonRole.Ok);
        WaitForReloadWithNotice(1);
        Assert.Equal((before, 2 * price), (Everything(), StagePrice));

        // The prices double a second time. An upgrade that cost c at first costs 2c in the running
        // game and 4c on the server, so the cost read below is 2c and must be twice as high after
        // the reload.
        Restart(DoublePrices);
        var card = User.AvailCards.First(User.CanUpgrade);
        var (id, level, cost) = (card.CardId, card.LevelIndex, card.GetUpgradeGoldCost());
        Streams.Raise(UiEvent.UpgradeCard, new CardUpgradeData(card));
        // No time has passed since the event, so the game has applied the upgrade by itself.
        // Without this check, the comparison after the reload wouldn't show that anything was
        // taken back.
        Assert.NotEqual(before, Everything());
        WaitForReloadWithNotice(2);
        // The reload brings new data, so the card is looked up again by its ID instead of using
        // the old object.
        card = User.FindCard(id)!;
        Assert.Equal((before, level, 2 * cost), (Everything(), card.LevelIndex, card.GetUpgradeGoldCost()));
    }

    /// <summary>For example, the host starts the server from another copy of the game's folder.</summary>
    [Fact]
    public void The_same_content_with_other_file_times_reloads_no_game_and_refuses_no_purchase()
    {
        StartRich();
        var (price, gems) = (Price, Gems);
        Confirm();
        // The empty change leaves the content alone, but Pack still gives the manifests a new
        // time. Only that time differs when the purchase arrives, so it must succeed at the old
        // price.
        PressAfterRestart(ScreenType.PopupConfirmPurchase, ButtonRole.Purchase, static () => { });
        Until(() => Gems != gems, "the gold");
        HearAll();
        Assert.Equal((0, gems - price), (_reloads, Gems));
    }

    /// <summary>The content is packed while the server runs, which continues to use the old one.</summary>
    [Fact]
    public void Content_that_was_only_packed_reloads_no_game()
    {
        StartRich();
        var (price, gems) = (Price, Gems);
        Pack(DoublePrices);
        // The new login gives the game an occasion to compare its content with the server's, which
        // still runs with the old one.
        Reconnect();
        Buy();
        Assert.Equal((0, gems - price, price), (_reloads, Gems, Price));

        // A game that is started now downloads the new content, although the server doesn't use it yet.
        EndGame();
        StartAtHome();
        gems = Gems;
        Assert.Equal(2 * price, Price);
        Reconnect();
        // The files now hold 4p, the game shows 2p and the running server still uses p. The
        // purchase below takes p, and the price shown stays at 2p.
        Pack(DoublePrices);
        Reconnect();
        Buy();
        Assert.Equal((0, gems - price, 2 * price), (_reloads, Gems, Price));

        // The wait compares with the captured variable, so gems must hold the current balance
        // before each call. With an older value, the wait would end before the purchase has
        // happened.
        void Buy()
        {
            Streams.Raise(UiEvent.BuyConsumableBankItem, new PurchaseConfirmContext { ItemToPurchase = Gold });
            Until(() => Gems != gems, "the gold");
            HearAll();
        }
    }

    [Fact]
    public void A_running_battle_is_finished_and_paid_once_before_the_game_loads_new_content()
    {
        StartRich();
        var (price, fights) = (Price, User.FightsCount.Value);
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 2);
        Until(static () => ScreenType.LoadingSplashScreen.IsOpened(), "the splash screen");
        // The reset arrives while the battle is still loading. Together with the login to the
        // changed server below, it gives the game two occasions to reload, and neither may
        // interrupt the battle.
        Streams.Raise(SyncEvent.AppReset, Amf.NewArray());
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        Restart(DoublePrices);
        Reconnect();
        Assert.Equal((0, price), (_reloads, Price));

        WinRounds();
        WaitFor(ScreenType.Home);
        HearAll();
        // Both occasions together lead to a single reload, and the battle counts once.
        Assert.Equal((1, 2 * price, fights + 1), (_reloads, Price, User.FightsCount.Value));
        var after = Everything();
        // A new session gets the player's state from the server. If the reward had only existed in
        // the game, or had been paid again, the snapshots would differ.
        EndGame();
        StartAtHome();
        Assert.Equal((after, fights + 1), (Everything(), User.FightsCount.Value));
    }

    /// <summary>The server's restart has ended the player's duel, and the game reloads when they are at home.</summary>
    [Fact]
    public void The_reason_why_a_battle_was_aborted_is_still_shown_after_the_reload()
    {
        StartRich();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 2);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        Restart(DoublePrices);
        // Popups at the start are no longer skipped, so the reason must also get through when they
        // are allowed.
        Tweaks.Instance.SkipPopupsOnStart = false;
        // The test raises the disconnection itself, and the cause Exception must lead to the text
        // for a connection error.
        Streams.Raise(UiEvent.PhotonDisconnected, DisconnectCause.Exception);
        Until(() => _reloads == 1 && !ScreenType.Home.IsOpened(), "the reload");
        Assert.Equal(
            User.Storage.GetBattleErrorDescription(BattleErrorType.ConnectionError),
            WaitFor(ScreenType.PopupAlert).GetText(TextRole.Description)!.Value);
    }

    [Theory]
    [InlineData(ButtonRole.Fight, FightMode.Duel)]
    [InlineData(ButtonRole.TeamGo, FightMode.Coop)]
    public void A_search_that_a_reload_interrupts_begins_again_at_home(ButtonRole button, FightMode mode)
    {
        StartRich();
        PressAfterRestart(ScreenType.Home, button);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        // The mode is read from the battle that has begun, which shows that the repeated search is
        // of the same kind. TeamGo, for example, must end in Coop after one reload.
        Assert.Equal((1, mode), (_reloads, Get<BattleContext>().RoomInfo.FightMode));
    }

    /// <summary>The content allows only bots, so the game just waits. A ping finds the new content.</summary>
    [Fact]
    public void A_simulated_search_that_a_reload_interrupts_begins_again_too()
    {
        // The settings are changed before the first start, so the first session already has them.
        // The huge duration keeps the search from ending by itself, so only the reload can close
        // its window.
        ChangeContent("all/matchSettings.amf", static match =>
            (match["duelAlwaysUser"], match["matchingDuelOnlyBots"], match["duelBotSearchDuration"]) = (0, 1, 1_000_000));
        StartRich();
        Press(ScreenType.Home, ButtonRole.Fight);
        Restart(DoublePrices);
        new FastPingCommand().Send();
        // The window must be seen closed first. Otherwise the next wait would be content with the
        // window of the interrupted search.
        Until(() => _reloads == 1 && !ScreenType.SearchOpponent.IsOpened(), "the reload");
        WaitFor(ScreenType.SearchOpponent);
    }

    /// <summary>An upgrade was refused because of its price, and the player must be able to read that.</summary>
    [Fact]
    public void An_interrupted_search_begins_again_when_the_player_has_closed_all_messages()
    {
        StartRich();
        Restart(DoublePrices);
        // The game hasn't noticed the restart yet, so it sends the upgrade at the old price. The
        // refusal leads to the message that has to hold back the search.
        Streams.Raise(UiEvent.UpgradeCard, new CardUpgradeData(User.AvailCards.First(User.CanUpgrade)));
        Press(ScreenType.Home, ButtonRole.Fight);
        WaitFor(ScreenType.PopupAlert);
        // These seconds give a search that begins too early the time to show itself.
        StepSeconds(3f);
        Assert.False(ScreenType.SearchOpponent.IsOpened());
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
    }

    [Fact]
    public void No_search_begins_again_if_the_player_goes_to_the_shop_and_returns()
    {
        StartRich();
        Restart(DoublePrices);
        Streams.Raise(UiEvent.UpgradeCard, new CardUpgradeData(User.AvailCards.First(User.CanUpgrade)));
        Press(ScreenType.Home, ButtonRole.Fight);
        WaitFor(ScreenType.PopupAlert);
        // The player leaves home while the message is still open. Coming back must not count as
        // closing it and begin the search.
        MainMenuTabs.Bank.Activate();
        WaitFor(ScreenType.Bank);
        StepSeconds(1f);
        MainMenuTabs.Home.Activate();
        WaitForQuietHome();
    }

    [Fact]
    public void No_search_begins_again_if_the_player_has_cancelled_it()
    {
        StartRich();
        PressAfterRestart(ScreenType.Home, ButtonRole.Fight);
        // The window is fetched without waiting, so the search is cancelled before the game can
        // react to the restart.
        Window.GetWindow(ScreenType.SearchOpponent)!.GetButton(ButtonRole.Cancel)!.Button.Click();
        WaitForQuietHome();
    }

    [Fact]
    public void No_search_begins_again_if_the_click_was_more_than_twenty_seconds_ago()
    {
        StartRich();
        KillServer();
        Press(ScreenType.Home, ButtonRole.Fight);
        WaitFor(ScreenType.PopupNetworkError);
        // These seconds add to the time that passed until the error window opened. The sum must
        // exceed twenty seconds, or the test would check nothing.
        StepSeconds(18f);
        Restart(DoublePrices);
        TryAgain();
        WaitForQuietHome();
    }

    /// <summary>The battle is being loaded when the game has to reload, and the player soon leaves it.</summary>
    [Fact]
    public void No_search_begins_again_after_a_battle()
    {
        StartRich();
        Press(ScreenType.Home, ButtonRole.Fight);
        Until(static () => ScreenType.LoadingSplashScreen.IsOpened(), "the splash screen");
        Streams.Raise(SyncEvent.AppReset, Amf.NewArray());
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        Streams.Raise(UiEvent.FightModeReturnToBase);

        // The player reads that they have lost the duel.
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        WaitForQuietHome();
    }

    /// <summary>The purchase is still queued when the game has loaded the new content.</summary>
    [Fact]
    public void Another_restart_during_the_reload_lets_no_purchase_at_the_old_price_through()
    {
        StartRich();
        var gems = Gems;
        Confirm();
        PressAfterRestart(ScreenType.PopupConfirmPurchase, ButtonRole.Purchase);
        Until(() => _reloads == 1, "the reload");
        // The wait above ends as soon as the reload is requested, so this restart falls into the
        // reload. Nothing is packed, so the server returns with the content that the game is
        // loading, and even then the queued purchase must not pass.
        KillServer();
        StartServer();
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        HearAll();
        Assert.Equal(gems, Gems);
    }

    protected override GameOptions ChangeGame(GameOptions options) => options with { IsUnwatched = true };

    /// <summary>
    /// The server reads the folder that Pack changes. With another folder, a restart would bring no
    /// new prices.
    /// </summary>
    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true, ContentFolder = OwnContent };

    public override void Dispose()
    {
        _watch.Dispose();
        base.Dispose();
    }

    /// <summary>
    /// Call this once per test, since a second call would subscribe again and count everything
    /// twice. The subscriptions come last, so that nothing from the start itself is counted. As the
    /// wait shows, currency 1 is gems and 2 is gold.
    /// </summary>
    private void StartRich()
    {
        StartAtHome();
        RunCommands("all_cards", "set_money 1 50000", "set_money 2 50000");
        Until(() => (Gems, User.Gold.Value) == (50000, 50000), "money");
        HearAll();
        Streams.AddRange(
            _watch,
            Streams.Subscribe(SyncEvent.ReloadApp, () => _reloads++),
            Streams.Subscribe(UiEvent.StartEsrvMatchingClick, () => _searches++));
    }

    /// <summary>
    /// The item is taken from the content when the window opens, so the window keeps the old price
    /// during a restart. Confirming raises the same event as a direct purchase.
    /// </summary>
    private void Confirm() => ScreenType.PopupConfirmPurchase.Open(new PurchaseConfirmContext
    {
        ItemToPurchase = Gold, Bonus = Gold.BonusBuy!.Elements[0].Data,
        ConfirmCallback = static wish => Streams.Raise(UiEvent.BuyConsumableBankItem, wish),
    });

    /// <summary>
    /// Presses a button before the game notices that the server has restarted with other content. Otherwise it would
    /// reload and close the window first.
    /// </summary>
    /// <param name="change">Changes the content. By default, the prices are doubled.</param>
    private void PressAfterRestart(ScreenType screen, ButtonRole role, Action? change = null)
    {
        // The button is fetched and the time passes before the restart. A step of the game between
        // the restart and the click could let it notice the new content.
        var button = WaitFor(screen).GetButton(role)!.Button;
        StepSeconds(0.6f);
        Restart(change ?? DoublePrices);
        button.Click();
    }

    /// <summary>
    /// The count is the total since StartRich, not an increase, so a second reload in the same test
    /// needs 2.
    /// </summary>
    private void WaitForReloadWithNotice(int count)
    {
        // A reload is counted when it is requested, while the home window may still be open.
        // Waiting for it to close keeps the old window from being taken for the new one.
        Until(() => _reloads == count && !ScreenType.Home.IsOpened(), "the reload");
        Assert.Equal(User.Storage.GetPhrase(OutdatedPriceNotice.Phrase), WaitFor(ScreenType.PopupAlert).GetText(TextRole.Description)!.Value);
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        HearAll();
    }

    /// <summary>Waits until the game has reloaded. Then checks that the search doesn't begin again.</summary>
    private void WaitForQuietHome()
    {
        Until(() => _reloads == 1, "the reload");
        Step(2);
        WaitFor(ScreenType.Home);
        StepSeconds(3f);
        // The one search is the player's own click. A repeated search would make it 2.
        Assert.Equal((1, 1), (_reloads, _searches));
    }

    /// <summary>Lets the game notice that it has lost its connection, and waits until it has a new one.</summary>
    private void Reconnect()
    {
        // The number of logins is read before disconnecting, because only a higher one proves that
        // the connection is new.
        var logins = Get<EsrvManager>().LoginsCount;
        Get<EsrvManager>().Disconnect();
        Streams.Raise(SyncEvent.Reconnect);
        Until(() => Get<EsrvManager>().LoginsCount > logins, "the connection");
        HearAll();
    }

    /// <summary>
    /// The content is packed while no server runs, so the new server starts with it. Pack alone
    /// leaves a running server with its old content.
    /// </summary>
    private void Restart(Action change)
    {
        KillServer();
        Pack(change);
        StartServer();
    }

    private void Pack(Action change)
    {
        change();
        _packed++;
        // The time is computed from the counter instead of the clock: the first call sets one
        // minute past a fixed moment, the second two. So the times differ even if calls follow
        // quickly or the content is the same.
        foreach (var manifest in Directory.EnumerateFiles(OwnContent, "config_*.amf"))
        {
            File.SetLastWriteTimeUtc(manifest, DateTime.UnixEpoch.AddYears(60).AddMinutes(_packed));
        }
    }

    /// <summary>
    /// Works on the files as they are now, so calls add up: a price of 50 becomes 100 and then 200.
    /// Entries without money stay as they are.
    /// </summary>
    private void DoublePrices()
    {
        ChangedContent.Change(OwnContent, "en/mobileBankItems.amf", static items => Each(items, static item => Double(item["price"])));
        ChangedContent.Change(OwnContent, "all/battlePassSettings.amf", static settings => Double(settings["stageCost"]));
        ChangedContent.Change(OwnContent, "en/cardRarity.amf", static rarities => Each(rarities, static rarity => rarity["upgrades"].ToList().ForEach(Double)));

        static void Each(Amf records, Action<Amf> change) => records.Content.Values.ToList().ForEach(change);

        static void Double(Amf price)
        {
            if (price.ContainsKey("money"))
            {
                price["money"] = 2 * price.GetInt("money");
            }
        }
    }
}
