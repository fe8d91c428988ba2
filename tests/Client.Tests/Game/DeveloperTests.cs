/*
 * Runs console commands in a whole game with a server in developer mode and looks for their
 * effects in the player's data, the windows, the battle and the log. RunCommands returns whether
 * the commands were accepted, while refusals and failures also appear in Errors, which many tests
 * expect to be empty at the end. Effects that need an answer from the server or some game time are
 * awaited with Until or WaitFor before they are checked. Tweaks are shared by the whole process,
 * so Dispose resets them after each test.
 */
using System.Net;
using Kesh.Client.Battle.Match;
using Kesh.Client.DevTools;
using Kesh.Client.DevTools.CheatPanels;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Core.App;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Engine.Demos;
using Kesh.Net.Http;
using Kesh.Runtime;
using Kesh.Server;
using Kesh.Simulation.Units;
using R3;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests developers' commands in the whole game.</summary>
public sealed class DeveloperTests : GameFixture
{
    [Fact]
    public void A_command_changes_the_player_for_good()
    {
        StartAtHome();
        var card = User.AvailCards[0].CardId;
        RunCommands("set_money 2 1234", $"add_card {card} 7", "set_rating 900");

        // The new rating arrives only after the answer to the last command.
        Until(() => User.RatingMax.Value == 900, "the new rating");
        // The player already owned this card, so the exact count isn't known in advance. It is
        // noted here and must be the same after the restart.
        var count = CountOf(card);
        Assert.Equal((1234, 900), (User.Gold.Value, User.RatingMax.Value));
        Assert.True(count >= 7);
        EndGame();
        StartAtHome();
        Assert.Equal((1234, 900, count), (User.Gold.Value, User.RatingMax.Value, CountOf(card)));
    }

    [Fact]
    public void Loading_a_prepared_player_reloads_the_game_and_later_commands_still_run()
    {
        StartAtHome();
        RunCommands("user_import 2", "add_hard 1", "fix_decks");
        Assert.True(ScreenType.Home.IsOpened());
        // The imported player's 20,000 gems and the one from add_hard. Had add_hard run before the
        // reload was over, its gem would have been lost with the old player.
        Assert.Equal(20_001, User.Gems.Value);
        Assert.All(User.Decks, deck => Assert.Equal(User.Storage.GameSettings.DeckSize, deck.Cards.Count));
        RunCommands("user_wipe", "reload");
        // The 20,001 gems must be gone, which shows that the wipe reached the game after the
        // reload.
        Assert.True(User.Gems.Value < 1000);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Commands_are_refused_while_the_game_reloads()
    {
        StartAtHome();
        // Run is called directly, so that the following commands arrive in the middle of the
        // reload.
        DebugLogConsole.Run("reload");
        // The body comes before the condition, so both commands are tried at least once, even if
        // the home screen still counts as open right after the reload command.
        do
        {
            DebugLogConsole.Run("close_all_popups");
            DebugLogConsole.Run("open Quests");
            Step();
        }
        while (!ScreenType.Home.IsOpened());

        // The commands must be turned away with a message. An error with "failed" would mean that
        // one was carried out in a half-loaded game.
        Assert.Contains(Errors, static error => error.Contains("The game is loading", StringComparison.Ordinal));
        Assert.DoesNotContain(Errors, static error => error.Contains("failed", StringComparison.Ordinal));
        WaitFor(ScreenType.Home);
    }

    [Fact]
    public void Commands_can_change_the_career_and_the_offers()
    {
        StartAtHome();
        var offer = User.Storage.Offers.Values.First(static offer => offer is { TypeIsBankDaily: false, NoGive: false }).Id;
        RunCommands("skip_stage_to 2", "complete_career_quest", $"add_offer_by_id {offer}");
        var career = User.ChallengeCollectionData.ChallengeCollection[0];
        // The command counts stages from 1 and the ids count from 0, so stage 2 has the id 1. The
        // one completed task comes from complete_career_quest, which ran after the skip and so
        // counted for the new stage.
        Assert.Equal((1, 1), (career.CurrentStage!.Id, career.CurrentStage.GetCompletedTasksNum()));
        Assert.True(User.Offers.ContainsKey(offer));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_video_can_be_watched_at_home()
    {
        StartAtHome();
        var rewarded = 0;
        Streams.Raise(UiEvent.PlayVideoAd, new VideoAdContext("offer") { OnRewarded = _ => rewarded++ });
        WaitFor(ScreenType.VideoStub);
        WaitFor(ScreenType.Home);
        // The callback must run exactly once, however many windows the video passes through.
        Assert.Equal(1, rewarded);
    }

    [Fact]
    public void Prepared_fights_and_rooms_start_by_their_number()
    {
        // Set before the start, so that the game already runs as a developers' build when it
        // loads.
        BuildConfig.FlavourType = FlavourType.Dev;
        StartAtHome();
        // Number 1 doesn't exist and only leaves an error, which is checked at the end. The next
        // command must run all the same.
        RunCommands("run_preconf_fight 1", "run_preconf_fight 901");
        Until(() => Battle.BattlePhase.Value == BattlePhase.RoundPreparation, "the prepared fight");
        var prepared = Get<DB>().GetById<PreconfiguredFight>(901)!;
        // The battle must have as many rounds and mobs as the prepared fight in the content, so it
        // can't be just any battle.
        Assert.Equal((prepared.Rounds.Count, prepared.Mobs.Count), (Battle.Phase!.Rounds.Count, Battle.Phase.Mobs.Count));
        RunCommands("win_round");
        Until(() => Battle.BattlePhase.Value == BattlePhase.RoundPreparation, "the next round");
        RunCommands("quit");
        WaitFor(ScreenType.Home);

        RunCommands("run_room_info_conf 913", "run_room_info_conf 911");
        Until(() => Battle.BattlePhase.Value == BattlePhase.RoundPreparation, "the prepared room's battle");
        RunCommands("room");
        // OfflineMode must be false: the room is one of the server and isn't simulated inside the
        // game.
        Assert.Equal((FightMode.Coop, false), (Battle.FightMode, NetworkUtils.Client.OfflineMode));
        Assert.Contains("PhotonNetwork.CurrentRoom.Name = prepared-coop", Log);
        // Splitting "PhotonNetwork.CurrentRoom.Name = prepared-coop" at dots and spaces gives
        // "PhotonNetwork", "CurrentRoom", "Name", so index 2 is the property. The list is compared
        // in order and in full, so an additional, missing or repeated line fails.
        Assert.Equal(
            [
                "Name", "Players", "ExpectedUsers", "IsOffline", "IsOpen", "MaxPlayers", "PlayerCount", "PlayerTtl", "AutoCleanUp",
                "DeleteNullProperties", "EmptyRoomTtl", "MasterClientId", "PublishUserId", "SuppressPlayerInfo", "SuppressRoomEvents",
                "PropertiesListedInLobby", "BroadcastPropertiesChangeToAll",
            ],
            Log.Where(static line => line.StartsWith("PhotonNetwork.CurrentRoom.", StringComparison.Ordinal)).Select(static line => line.Split('.', ' ')[2]));
        Assert.Contains("PhotonNetwork.CurrentRoom.IsOpen = False", Log);
        Assert.Contains("PhotonNetwork.CurrentRoom.MaxPlayers = 1", Log);
        Assert.Contains(Log,
            line => line.StartsWith("PhotonNetwork.CurrentRoom.ExpectedUsers = [", StringComparison.Ordinal)
                && line.Contains($"{User.Id.Value}", StringComparison.Ordinal));
        // The whole list is compared, so the two wrong numbers must be the only errors up to this
        // point.
        Assert.Equal(["#console# There is no prepared fight 1", "#console# There is no prepared room 913"], Errors);

        // This battle runs in a room of the server. Commands that would change its rules are refused there, because all
        // games in a room must calculate the same fight.
        Assert.False(RunCommands("enable_immortality"));
        Assert.False(RunCommands("tweak OverrideBattleBoost 1"));
        Assert.False(RunCommands("modifiers"));
    }

    [Theory]
    [InlineData("run_tutorial_fight 1")]
    [InlineData("run_tutorial_fight_by_name first_fight")]
    [InlineData("run_preconf_fight 901")]
    public void A_prepared_fight_can_be_started_during_a_battle_which_is_left_first(string command)
    {
        StartAtHome();
        RunCommands("pve");
        Until(() => Battle.BattlePhase.Value == BattlePhase.RoundPreparation, "the battle");
        var phases = new List<AppPhase>();
        using var watch = Project.AppContext.AppPhase.Subscribe(phases.Add);
        Assert.True(RunCommands(command));
        // The first battle was in RoundPreparation too, so that phase alone could be true too
        // early. Battle is looked up again at each step, and a prepared fight also has a Phase.
        Until(() => Battle is { Phase: not null, BattlePhase.Value: BattlePhase.RoundPreparation }, "the prepared fight");
        // The app must pass through its base phase once between the two battles. None would mean
        // that the first battle wasn't left, and two that the game went home twice.
        Assert.Equal(1, phases.Count(static phase => phase == AppPhase.Base));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_tutorial_fight_can_start_in_a_reloaded_game()
    {
        StartAtHome();
        var reloads = 0;
        using var watch = Streams.Subscribe(SyncEvent.ReloadApp, () => reloads++);
        Get<DB>().GetById<TutorialPhaseConf>(1)!.RestartAndRun();
        // Checking the id makes sure that the tutorial's own fight has started, not another
        // battle.
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle && Battle.Phase is { Id: 1 }, "the tutorial's fight");
        Assert.Equal(1, reloads);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Switches_affect_the_running_battle()
    {
        List<BattleUnit> units = [];
        // The event brings a new list, which replaces the old one, so units belongs to the latest
        // battle that reported it.
        using var watch = Streams.Subscribe<List<BattleUnit>>(SyncEvent.BattleUnitsReady, ready => units = ready);
        Tweaks.Instance.AutoPlay = true;
        StartAtHome();
        RunCommands("pve");
        Until(() => Battle.BattlePhase.Value == BattlePhase.RoundPreparation, "the first round");
        // Noted before the switches change. The boost timer of the current round must stay as it
        // is, and the 99 seconds apply only from the next round on, as the check after the second
        // preparation shows.
        var boost = Battle.Speed.BoostTimer;
        RunCommands("tweak InfinitePreparation 1", "tweak OverrideBattleBoostTimer 99", "tweak OverrideBattleBoostFactor 2", "tweak OverrideBattleBoost 1");
        Assert.Equal(boost, Battle.Speed.BoostTimer);
        // Shows that the player's units can lose health at all. Without this, the check for
        // immortality could pass because nobody was hit.
        Until(() => units.Exists(static unit => unit is { Team: Team.Blue } && unit.Hp < unit.FullHp), "a hit");

        DebugLogConsole.Run("enable_immortality");
        // Hp is copied into the tuple, because the unit's own value goes on changing. Units that
        // are already dead are left out.
        var own = units.Where(static unit => unit is { Team: Team.Blue, Hp: > 0 }).Select(static unit => (Unit: unit, unit.Hp)).ToList();
        Assert.NotEmpty(own);
        Until(() => Battle.BattlePhase.Value == BattlePhase.RoundPreparation, "the second round");
        // Health may rise through healing but must not fall below the noted value.
        Assert.All(own, static entry => Assert.True(entry.Unit.Hp >= entry.Hp));
        Assert.Equal(99f, Battle.Speed.BoostTimer);
        Assert.True(Battle.Rules.GetUiPrepareDuration(1) > 1e30f);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_log_that_was_sent_can_be_read_at_its_link()
    {
        StartAtHome();
        RunCommands("send_logs");
        var link = Stage.Clipboard.Text;
        Assert.StartsWith("http", link);
        using var web = Request.CreateClient();
        using var sent = new StreamReader(Get(link).Content.ReadAsStream());
        Assert.Contains("#console# send_logs", sent.ReadToEnd());
        // "%2F" is an encoded slash, so this name points two folders above the logs. The server
        // must answer that there is no such file.
        Assert.Equal(HttpStatusCode.NotFound, Get(link.Replace("logs_", "..%2F..%2Flogs_", StringComparison.Ordinal)).StatusCode);

        RunCommands("send_logs");
        Assert.NotEqual(link, Stage.Clipboard.Text);
        using var second = new StreamReader(Get(Stage.Clipboard.Text).Content.ReadAsStream());
        // The first link was written to the log when it was sent, so the second log contains it.
        Assert.Contains(link, second.ReadToEnd());
        Assert.Empty(Errors);

        // If the server doesn't accept the log, there is no link to copy.
        Project.Level.Get<Auth>().LogsUploadUrl = $"{new Uri(link).GetLeftPart(UriPartial.Authority)}/nowhere/";
        // The clipboard still holds the second link. A failed command must leave it alone, so that
        // nobody passes on a link that leads nowhere.
        var copied = Stage.Clipboard.Text;
        Assert.False(RunCommands("send_logs"));
        Assert.Equal(copied, Stage.Clipboard.Text);
        Assert.Contains(Errors, static error => error.Contains("The log can't be sent", StringComparison.Ordinal));

        // This local function hides the fixture's Get<T>() in the whole method, which is why Auth
        // is fetched through Project.Level.
        HttpResponseMessage Get(string address) => web.Send(new HttpRequestMessage(HttpMethod.Get, address));
    }

    [Fact]
    public void Windows_open_by_name_and_items_can_be_chosen_from_a_list()
    {
        StartAtHome();
        // The second name has additional spaces and a small first letter, and the command must
        // still understand it.
        RunCommands("open Deck", "open  home ");
        var opened = new List<ScreenType>();
        // The answer comes through the callback in the event, and AddRange has filled the list
        // when Raise returns. Deck is missing from it, because opening the home screen closed it.
        Streams.Raise<Action<List<ScreenType>>>(UiEvent.GetOpenedScreens, opened.AddRange);
        Assert.Equal([ScreenType.Base, ScreenType.Home], opened);
        RunCommands("offers");
        var offers = WaitFor(ScreenType.CommonSelector).GetScroller(ScrollerRole.Items)!.Scroller;
        Assert.Equal(offers.ScrollSize, offers.ScrollPosition);
        ScreenType.CommonSelector.Close();
        RunCommands("items");
        var item = Get<Storage>().Items.Values.First();
        // The player must not own the item yet, so that a count of 1 can come only from the click
        // below. The test relies on the first item of the storage being the first row of the list.
        Assert.DoesNotContain(User.Items, owned => owned.ItemId == item.Id);
        var row = WaitFor(ScreenType.CommonSelector).GetScroller(ScrollerRole.Items)!.Data[0];
        StepSeconds(1f);
        // The click is played by a hand on the stage and isn't awaited. It needs the game's steps
        // to go on, and Until provides them.
        new ScriptedHand(Stage).Click(row.View!.GetButton(ButtonRole.Select)!.Button.Node).Forget("The click");
        Until(() => User.Items.Any(owned => owned.ItemId == item.Id && owned.Count == 1), "the item");
        Assert.False(ScreenType.CommonSelector.IsOpened());
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_fight_can_be_put_together_card_by_card()
    {
        StartAtHome();
        RunCommands("test_fight");
        // The dropdown counts from 0, so index 2 means three cards per round. The opponent's
        // dropdown stays untouched and gives one card, and the saved setting is the index 2, not
        // the number 3.
        WaitFor(ScreenType.FightConfigurator).GetDropdown(DropdownRole.Player)!.Value = 2;
        Press(ScreenType.FightConfigurator, ButtonRole.Ok);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        Assert.Equal(
            (User.Storage.GameSettings.DeckSize, 3, 1),
            (Battle.Phase!.Rounds.Count, Battle.Phase.Rounds[0].PlayerSummonSequence.Count, Battle.Phase.Rounds[0].EnemySummonSequence.Count));
        Assert.Equal(2, User.PrefsData.FightConfiguratorData.NumCardsInRoundPlayer);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_panel_gives_money_cards_items_and_rating()
    {
        StartAtHome();
        RunCommands("set_money 2 1000", "add_cards");
        var panel = (AddCardsCheatPanel)WaitFor(ScreenType.AddCardsCheatPanel);
        Assert.Equal($"{User.RatingMax.Value}", panel.RatingInput!.Text);

        // The player presses the button before choosing which money to add.
        Press(ScreenType.AddCardsCheatPanel, ButtonRole.Gold);
        Assert.Equal(["#console# Nothing is chosen"], Errors);
        // Cleared so that the check at the end sees only errors from the later steps.
        Errors.Clear();

        Choose(panel.MoneyBlock!, Get<Storage>().MoneyTypes.Values.First(static money => money.Code == 2).Title, "100");
        Press(ScreenType.AddCardsCheatPanel, ButtonRole.Gold);
        // The Gold button adds the amount, 1000 + 100 = 1100, while Use sets the balance to
        // exactly 100.
        Until(() => User.Gold.Value == 1100, "more gold");
        Press(ScreenType.AddCardsCheatPanel, ButtonRole.Use);
        Until(() => User.Gold.Value == 100, "so much gold");

        var (card, item) = (Get<Storage>().Cards.Values.First(static card => card.ShowInDeck), Get<Storage>().Items.Values.First());
        Choose(panel.CardsBlock!, card.Title, "70");
        Press(ScreenType.AddCardsCheatPanel, ButtonRole.Accept);
        // Accept sets the number of cards to 70, and Deck then adds another 70, which makes 140.
        Until(() => CountOf(card.Id) == 70, "so many cards");
        Press(ScreenType.AddCardsCheatPanel, ButtonRole.Deck);
        Until(() => CountOf(card.Id) == 140, "more cards");
        Choose(panel.ItemsBlock!, item.Title, "3");
        Press(ScreenType.AddCardsCheatPanel, ButtonRole.Item);
        Press(ScreenType.AddCardsCheatPanel, ButtonRole.Clans);
        Until(() => User.Items.Any(owned => owned.ItemId == item.Id && owned.Count == 3), "the items");
        panel.RatingInput.Text = "900";
        Press(ScreenType.AddCardsCheatPanel, ButtonRole.League);
        Until(() => (User.Rating.Value, User.RatingMax.Value) == (900, 900), "the rating");
        Press(ScreenType.AddCardsCheatPanel, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_panel_sets_the_level_of_one_card()
    {
        StartAtHome();
        var card = User.AvailCards[0];
        RunCommands("set_money 2 100000", $"set_card {card.CardId} 1000", "set_card_level");
        var panel = (SetCardsLevelCheatPanel)WaitFor(ScreenType.SetCardsLevelCheatPanel);
        Choose(panel.CardsBlock!, card.Card!.Title, "0");
        panel.LevelInput!.Text = "three";
        Press(ScreenType.SetCardsLevelCheatPanel, ButtonRole.Upgrade);
        // "three" isn't a number, so a hint appears and the panel stays open for another try.
        Assert.True(ScreenType.Hint.IsOpened() && ScreenType.SetCardsLevelCheatPanel.IsOpened());
        WaitFor(ScreenType.SetCardsLevelCheatPanel);

        panel.LevelInput.Text = "3";
        Press(ScreenType.SetCardsLevelCheatPanel, ButtonRole.Upgrade);
        Assert.False(ScreenType.SetCardsLevelCheatPanel.IsOpened());
        // LevelIndex counts from 0, so the typed level 3 is index 2.
        Until(() => User.AvailCards.First(owned => owned.CardId == card.CardId).LevelIndex == 2, "the level");
        Assert.Empty(Errors);
    }

    [Fact]
    public void Everything_that_the_store_sells_can_be_bought_without_paying()
    {
        BuildConfig.FlavourType = FlavourType.Dev;
        StartAtHome();
        RunCommands("inapp");
        var payments = ((TestPaymentsWindow)WaitFor(ScreenType.TestPayments)).PaymentsDropDown!;
        var item = Get<Storage>().FindGems()[0];
        // The options begin with a prompt, so a real payment has at least index 1. FindIndex
        // returns -1 if the title isn't found.
        var place = payments.Options.ToList().FindIndex(option => option.StartsWith(item.Title, StringComparison.Ordinal));
        Assert.Equal("Select payment...", payments.Options[0]);
        Assert.DoesNotContain(payments.Options, option => option.StartsWith(Get<Storage>().FindGold()[0].Title, StringComparison.Ordinal));

        payments.Value = place;
        item.PendingPurchaseProperty.Value = true;
        // The list must follow the item's state while the window is open. The entry gets a prefix
        // but keeps its index, so place remains valid.
        Assert.StartsWith("<color=blue>PEND ", payments.Options[place]);
        item.PendingPurchaseProperty.Value = false;
        Assert.StartsWith(item.Title, payments.Options[place]);

        // Until the server answers, a window blocks all touches. Otherwise a second touch would buy the item again.
        var gems = User.Gems.Value;
        // Clicked directly and checked without a step in between, because the blocking window must
        // be open before the game handles any other touch.
        WaitFor(ScreenType.TestPayments).GetButton(ButtonRole.Ok)!.Button.Click();
        Assert.True(ScreenType.Waiting.IsOpened());
        Assert.Equal($"Purchase complete\n{item.Title}", WaitFor(ScreenType.PopupAlert).Refs.GetText(TextRole.Description)!.Value);
        Assert.True(User.Gems.Value > gems);
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        Assert.Empty(Errors);

        // The server refuses to sell an offer that the player doesn't have.
        payments.Value = payments.Options.ToList().FindIndex(
            option => option.StartsWith(
                Get<Storage>().Offers.Values.First(static offer => offer.PriceIsExternal && offer.NoGive).Title, StringComparison.Ordinal));
        Press(ScreenType.TestPayments, ButtonRole.Ok);
        // Only the beginning is compared, since the message goes on with more text after these
        // words.
        Assert.StartsWith("Purchase failed", WaitFor(ScreenType.PopupAlert).Refs.GetText(TextRole.Description)!.Value);
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        WaitFor(ScreenType.TestPayments);
    }

    [Fact]
    public void The_content_servers_phrases_can_be_looked_up()
    {
        StartAtHome();
        RunCommands("phrase Settings_title");
        // The expected text is looked up in the Russian phrases instead of being written here, so
        // a new wording doesn't break the test.
        Assert.Contains($"Settings_title: {GetPhrase("Settings_title", "ru")}", Log);
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_push_command_shows_a_notification_after_ten_seconds()
    {
        StartAtHome();
        RunCommands("push");
        // The game is sent to the background and brought back at once, and the notification must
        // still come.
        Streams.Raise(UiEvent.AppPausedChanged, true);
        Streams.Raise(UiEvent.AppPausedChanged, false);
        StepSeconds(8f);
        Assert.DoesNotContain(Log, static line => line.Contains("onReceive id: 1", StringComparison.Ordinal));
        // 8 + 3 = 11 seconds have now passed, just beyond the ten seconds of the command.
        StepSeconds(3f);
        Assert.Contains(Log, static line => line.Contains("onReceive id: 1", StringComparison.Ordinal));
        var labels = FindLabels(Stage.Root);
        Assert.Contains(labels, static label => label.Text == "test title");
    }

    public override void Dispose()
    {
        // The two numbers are reset by hand in addition to DisableAll. The test of the switches
        // sets them to 99 and 2, and they would otherwise reach the battles of later tests.
        var tweaks = Tweaks.Instance;
        tweaks.DisableAll();
        tweaks.OverrideBattleBoostTimer = tweaks.OverrideBattleBoostFactor = 0f;
        base.Dispose();
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private static void Choose(CheatPanelBlock block, string name, string amount)
    {
        // The name must equal the option's whole text. IndexOf returns -1 for an unknown name, and
        // then no entry is chosen.
        block.Dropdown!.Value = block.Dropdown.Options.ToList().IndexOf(name);
        block.InputField!.Text = amount;
    }

    /// <summary>
    /// Looked up anew at each use, so that a wait which lasts through a reload or a change of
    /// battle sees the current context.
    /// </summary>
    private BattleContext Battle => Get<BattleContext>();

    /// <summary>
    /// First throws if the card isn't in the player's list, so callers need a card that has an
    /// entry there.
    /// </summary>
    private int CountOf(int cardId) => User.AvailCards.First(card => card.CardId == cardId).Count;
}
