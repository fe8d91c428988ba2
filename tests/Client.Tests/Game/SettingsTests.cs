/*
 * Drives a whole game through its windows against a test server, then compares the player's data,
 * the state of the switches and the pages the game asked to open. Several tests end the game and
 * start it again, so that a value kept only in the running client would be lost and noticed.
 * Requests for pages go through the hook in `ChangeGame` into `_pages`, which outlives such a
 * restart. Changes to the content, as in `PrepareCommunities`, come before the start, while
 * everything read from `User` needs a running game.
 */
using Kesh.Client.Foundation;
using Kesh.Client.Platform.Notifications;
using Kesh.Client.Platform.Support;
using Kesh.Client.Platform.Tolv;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content.App;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Engine.Input;
using Kesh.Server.Accounts;

namespace Kesh.Client.Tests.Game;

/// <summary>Uses the windows for settings and communities, which the player opens from the menu at home.</summary>
public sealed class SettingsTests : GameFixture
{
    /// <summary>
    /// xUnit creates a new object for each test, so the list begins empty, and it keeps growing
    /// over restarts within one test. That is why the tests count on from 1 to 2 after `EndGame`.
    /// </summary>
    private readonly List<Uri> _pages = [];

    [Fact]
    public void New_players_have_a_name_in_their_language()
    {
        // The start takes the name "Russian", but the phrases are looked up by the code "ru", so
        // this also covers the way from one to the other.
        StartGame("Russian");
        Until(() => User.Nick.Value is { Length: > 0 }, "a name");
        Assert.Equal(NewName("ru"), User.Nick.Value);
    }

    [Fact]
    public void Changes_of_music_and_language_take_effect_at_once_and_remain_after_a_restart()
    {
        StartAtHome();
        OpenMenu(ButtonRole.Settings);
        var settings = WaitFor(ScreenType.Settings);
        StepSeconds(0.5f);
        Click(settings, ToggleRole.Music);

        // The settings close only when the server has saved the change.
        Press(ScreenType.Settings, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        Assert.False(User.IsMusicOn.Value);

        OpenMenu(ButtonRole.Settings);
        Press(ScreenType.Settings, ButtonRole.Lang);
        ChooseLanguage("ru");
        // The storage can be missing while the language changes. `HasStorage` is asked first, so
        // that `Storage` isn't read in that gap.
        Until(() => User.HasStorage && User.Storage.GetPhrase("Settings_title") == GetPhrase("Settings_title", "ru"), "the other language");
        WaitFor(ScreenType.Home);
        Assert.False(User.IsMusicOn.Value);
        // The player never chose a name, so the name is expected to follow the language: the same
        // id, set into the Russian phrase.
        Assert.Equal(NewName("ru"), User.Nick.Value);

        EndGame();
        StartAtHome();
        // Music is off from the first visit to the settings. Sound was never touched and must
        // still be on, which shows that saving one setting leaves the other alone.
        Assert.Equal(("ru", false, true), (User.PrefsData.Lang, User.IsMusicOn.Value, User.IsSoundOn.Value));
        OpenMenu(ButtonRole.Settings);
        Press(ScreenType.Settings, ButtonRole.Lang);
        ChooseLanguage("en");
        Until(() => User.HasStorage && User.Storage.GetPhrase("Settings_title") == GetPhrase("Settings_title", "en"), "the first language");
        WaitFor(ScreenType.Home);
        Assert.Equal(NewName("en"), User.Nick.Value);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Switches_stay_as_they_are_if_the_game_is_closed_while_the_settings_are_open()
    {
        StartAtHome();
        OpenMenu(ButtonRole.Settings);
        var settings = WaitFor(ScreenType.Settings);
        StepSeconds(0.5f);
        // Sound appears three times and goes from on to off, on and off again. Music and
        // notifications appear once each, so all three end up off. The two clicks on Sound in a
        // row also try a switch that has only just been clicked.
        ToggleRole[] switches = [ToggleRole.Sound, ToggleRole.Music, ToggleRole.Sound, ToggleRole.Sound, ToggleRole.PushNotifications];
        Array.ForEach(switches, role => Click(settings, role));
        StepSeconds(0.5f);
        Assert.Equal((false, false), (User.IsMusicOn.Value, User.IsSoundOn.Value));
        // The OK button is never pressed, so the values found after the restart must have been
        // kept without it.
        EndGame();

        StartAtHome();
        Assert.Equal(
            (false, false, false), (User.IsMusicOn.Value, User.IsSoundOn.Value, Get<UserNotificationManager>().IsNotificationsEnabled));
        Assert.Empty(Errors);
    }

    /// <summary>The switches take a moment to slide, and report their new value only afterwards.</summary>
    [Fact]
    public void Three_quick_clicks_on_a_switch_change_it_like_a_single_one()
    {
        StartAtHome();
        OpenMenu(ButtonRole.Settings);
        var settings = WaitFor(ScreenType.Settings);
        StepSeconds(0.5f);
        // Holds the state that both switches should have. They start on, and each of the five
        // rounds flips it once, so it is false after the loop.
        var isOn = true;
        // The pauses move the second and third click to different moments of the slide, from no
        // extra wait to a tenth of a second each.
        foreach (var pause in (float[])[0f, 0.02f, 0.04f, 0.07f, 0.1f])
        {
            isOn = !isOn;
            foreach (var role in (ToggleRole[])[ToggleRole.Sound, ToggleRole.PushNotifications])
            {
                // Three flips equal one, because the number is odd. If a click got lost during the
                // slide, the switch would end in the wrong state.
                for (var i = 0; i < 3; i++)
                {
                    Click(settings, role);
                    StepSeconds(pause);
                }
            }

            // Gives the last slide time to finish, since the new value is reported only then.
            StepSeconds(0.5f);
            Assert.Equal((isOn, isOn), (User.IsSoundOn.Value, Get<UserNotificationManager>().IsNotificationsEnabled));
            // The saved value and the switch on the screen are checked separately, as one could
            // change without the other.
            Assert.Equal(isOn, settings.GetToggle(ToggleRole.Sound)!.IsOn);
            Assert.Equal(isOn, settings.GetToggle(ToggleRole.PushNotifications)!.IsOn);
        }

        // The Space key flips the switch under the pointer.
        Strike(Key.Space);
        Assert.Equal(!isOn, Get<UserNotificationManager>().IsNotificationsEnabled);
        Assert.Equal(!isOn, settings.GetToggle(ToggleRole.PushNotifications)!.IsOn);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The game sends one command at a time, so the later changes are still queued when it is closed.
    /// </summary>
    [Fact]
    public void Changes_made_right_before_the_game_is_closed_reach_the_server()
    {
        StartAtHome();
        // Each command carries another name, so the name found after the restart tells which one
        // was handled last. "Vera" appears only if the whole queue was sent, and in order.
        foreach (var name in (string[])["Anna", "Boris", "Vera"])
        {
            new SetUserSettingsCommand(isMusicOn: false, isSoundOn: true, name, "en").Send();
        }

        EndGame();
        StartAtHome();
        Assert.Equal(("Vera", false), (User.Nick.Value, User.IsMusicOn.Value));
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_first_visit_to_a_community_is_rewarded_once()
    {
        // Must run before the start, so that the game begins with the changed communities.
        PrepareCommunities();
        StartAtHome();
        var (money, gift) = (User.Money[Gift.MoneyType!.Code], Gift.Money);
        var before = money.Value;
        var news = Window.GetWindow(ScreenType.Home)!.GetInnerRef(InnerRefRole.Community)!;
        // No community has been visited yet, so the number at the button equals the number of
        // communities.
        Assert.Equal($"{User.Storage.Communities.Count}", news.GetText(TextRole.Count)!.Value);
        var id = Community.Id;
        OpenMenu(ButtonRole.Community);
        // The same button serves both steps: the first press opens the page and makes the reward
        // ready, the next one takes it.
        PressItem(ScreenType.Community, ContainerRole.Items);
        Until(() => _pages.Count == 1 && User.CommunitiesStatuses[id] == CommunityRewardStatus.Ready, "the visit");
        // The link in the content is only a path such as "/meet/1", while the game opens a full
        // address, so just the path is compared.
        Assert.Equal(Community.Link, _pages[0].AbsolutePath);
        PressItem(ScreenType.Community, ContainerRole.Items);
        Until(() => money.Value == before + gift, "the gift");

        EndGame();
        StartAtHome();
        // The counter is fetched again, so that the comparison rests on what the new game received
        // and not on an object held since before the restart.
        money = User.Money[Gift.MoneyType!.Code];
        Assert.Equal((before + gift, CommunityRewardStatus.Taken), (money.Value, User.CommunitiesStatuses[id]));
        OpenMenu(ButtonRole.Community);
        PressItem(ScreenType.Community, ContainerRole.Items);
        Until(() => _pages.Count == 2, "the page");
        // With the reward already taken, the press still opens the page, but the money must stay
        // the same.
        Assert.Equal(before + gift, money.Value);

        // The last community in the list has another page.
        Window.GetWindow(ScreenType.Community)!.GetContainer(ContainerRole.Items)!.Instances.FindLast(static item => item.IsActive)!
            .Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Click();
        Until(() => _pages.Count == 3, "the other page");
        // The first community was opened once before the restart and once after it, then the last
        // one. `PrepareCommunities` builds each link from the community's id, so the two can be
        // told apart.
        Assert.Equal([Community.Link, Community.Link, User.Storage.Communities.Values.Last().Link], _pages.Select(static page => page.AbsolutePath));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_community_is_visited_and_rewarded_once_even_if_its_window_opens_again_before_the_answer()
    {
        PrepareCommunities();
        StartAtHome();
        var money = User.Money[Gift.MoneyType!.Code];
        var before = money.Value;
        PressTwice();
        // A community may have no status before its first visit. `GetValueOrDefault` lets the wait
        // go on in that case, where the indexer would throw.
        Until(() => User.CommunitiesStatuses.GetValueOrDefault(Community.Id) == CommunityRewardStatus.Ready, "the visit");
        HearAll();
        Assert.Single(_pages);
        // The second round does for the gift what the first did for the visit: two presses may pay
        // only once and must not open another page.
        PressTwice();
        Until(() => User.CommunitiesStatuses[Community.Id] == CommunityRewardStatus.Taken, "the gift");
        HearAll();
        Assert.Equal(before + Gift.Money, money.Value);
        Assert.Single(_pages);
        Assert.Empty(Errors);

        // Presses the button of the first community, opens the window anew and presses again. The
        // test doesn't step the game in between, so the second press comes while the first still
        // waits for its answer. A lock kept only in the window would be gone by then.
        void PressTwice()
        {
            for (var i = 0; i < 2; i++)
            {
                ScreenType.Community.Close();
                ScreenType.Community.Open();
                var item = Window.GetWindow(ScreenType.Community)!.GetContainer(ContainerRole.Items)!.Instances[0];
                item.Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Click();
            }
        }
    }

    [Fact]
    public void Notifications_are_switched_off_at_the_server_too()
    {
        StartAtHome();
        OpenMenu(ButtonRole.Settings);
        var settings = WaitFor(ScreenType.Settings);
        StepSeconds(0.5f);
        // The click below only flips the switch, so it turns notifications off only if they were
        // on before.
        Assert.True(settings.GetToggle(ToggleRole.PushNotifications)!.IsOn);
        Click(settings, ToggleRole.PushNotifications);

        Press(ScreenType.Settings, ButtonRole.Ok);
        // The key may be missing until the answer arrives, hence `TryGetValue`. The value "0"
        // stands for off.
        Until(() => User.KeyValue.TryGetValue(UserNotificationManager.IS_NOTIFICATIONS_ENABLED, out var value) && value == "0", "the server's answer");

        // The phone's own settings block notifications. The switch is then off, but the game must still remember that
        // the player wanted them.
        Get<UserNotificationManager>().IsNotificationsEnabled = true;
        Get<UserNotificationManager>().SystemNotificationsAreEnabled.Value = false;
        OpenMenu(ButtonRole.Settings);
        Assert.False(WaitFor(ScreenType.Settings).GetToggle(ToggleRole.PushNotifications)!.IsOn);
        // The switch shows off at this moment. Pressing OK must not save that as the player's
        // wish, which the check at home confirms.
        Press(ScreenType.Settings, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        Assert.True(Get<UserNotificationManager>().IsNotificationsEnabled);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Help_and_other_games_open_the_games_page_and_news_about_them_show_a_badge()
    {
        StartAtHome();
        // The managers are held by their delegate interfaces, so that the test can report news in
        // the place of the libraries that call them.
        ITOLVHaldenSupportDelegate help = Get<SupportManager>();
        ITOLVShowcaseDelegate games = Get<ShowcaseManager>();
        help.onHaldenSupportNewTickets();
        games.didReceiveNewShowcaseContent(3);
        // This badge at home stands for both kinds of news. It is checked again only after the
        // loop, when both have been looked at.
        var badge = Window.GetWindow(ScreenType.Home)!.GetInnerRef(InnerRefRole.Settings)!;
        Assert.Equal(StateRole.ShowNotificationBadge, badge.LastState);

        OpenMenu(ButtonRole.Settings);
        foreach (var (button, row, part) in ((ButtonRole, InnerRefRole, string)[])
            [(ButtonRole.Support, InnerRefRole.Support, "#support"), (ButtonRole.OurGames, InnerRefRole.OurGames, "#games")])
        {
            var view = WaitFor(ScreenType.Settings).GetInnerRef(row)!;
            Assert.Equal(StateRole.ShowNotificationBadge, view.LastState);
            Press(ScreenType.Settings, button);
            // A window asks before the page opens, so nothing reaches `_pages` until it is
            // confirmed.
            Press(ScreenType.PhonePage, ButtonRole.Ok);
            // Both buttons lead to the same page and differ only in the part after "#", so path
            // and fragment are compared together.
            Assert.Equal(("/store", part), (_pages[^1].AbsolutePath, _pages[^1].Fragment));
            Until(() => view.LastState == StateRole.HideNotificationBadge, "the end of the badge");
        }

        Assert.Equal(StateRole.HideNotificationBadge, badge.LastState);
        Assert.Empty(Errors);
    }

    /// <summary>Returns the name with which the player begins in a language.</summary>
    private string NewName(string language) => GetPhrase("New_player", language).Replace("{0}", $"{User.Id.Value}");

    /// <summary>
    /// Lets each community have a page of its own and give money. Players who read English see all of them.
    /// </summary>
    private void PrepareCommunities()
    {
        // Takes a bonus whose only element is money without restrictions. The gift is then the
        // same for every player, and the tests can add it to the old amount.
        var gift = ServerContent.Load(ContentFolder, "en").Bonuses.Values.First(
            static bundle => bundle is { Behaviour: Bonuses.BehaviourE.each, Elements: [{ Data.DataIsMoney: true, Restrictions.Count: 0 }] });
        ChangeContent("all/communities.amf", communities =>
        {
            // A community with the id 7 gets the link "/meet/7". Its list of languages is replaced
            // by a new one that holds only "en".
            foreach (var community in communities.Content.Values)
            {
                (community["bonusId"], community["link"]) = (gift.Id, $"/meet/{community.GetInt("id")}");
                (community["languages"] = Amf.NewArray()).Add("en");
            }
        });
    }

    /// <summary>The first community in the list.</summary>
    private Communities Community => User.Storage.Communities.Values.First();

    /// <summary>
    /// Reads the amount from the running game's content, so it needs a started game. It also relies
    /// on `PrepareCommunities`, which gives the community a bonus with money in it.
    /// </summary>
    private Bonus.BonusMoney Gift => Community.BonusId!.Elements.Select(static element => element.Data.Data).OfType<Bonus.BonusMoney>().First();

    protected override GameOptions ChangeGame(GameOptions options) => options with { OpenPage = _pages.Add };

    /// <summary>
    /// Both buttons belong to the home screen, so that screen must be open. The first press unfolds
    /// the menu that holds the second button.
    /// </summary>
    private void OpenMenu(ButtonRole role)
    {
        Press(ScreenType.Home, ButtonRole.Menu);
        Press(ScreenType.Home, role);
    }

    /// <summary>
    /// Moves a scripted pointer to the switch instead of calling its handler. The click takes
    /// several frames, so the game is stepped until it is done, and the pointer stays there
    /// afterwards.
    /// </summary>
    private void Click(Window window, ToggleRole role)
    {
        var click = new Engine.Demos.ScriptedHand(Stage).Click(window.GetToggle(role)!.Node);
        Until(() => click.IsCompleted, $"the click on {role}");
    }
}
