using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Platform.Social;
using Kesh.Client.Tests.Ui;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Meta;

/// <summary>Tests popups and other notices. The real screen manager opens them from their real files.</summary>
public class NoticeTests : ScreenFixture
{
    private readonly GameAssets _assets;

    public NoticeTests()
    {
        ResourceManagerExt.Source = _assets = new GameAssets(Stage, Path.Combine(System.AppContext.BaseDirectory, "content"));
        BuiltinStorage.GetLanguageCode = () => "en";
        BuiltinStorage.Forget();
        var folder = AssetFolder.Path("screens");
        foreach (var file in Directory.EnumerateFiles(folder, "*.*", SearchOption.AllDirectories))
        {
            Files[Path.GetRelativePath(folder, file).Replace('\\', '/')] = File.ReadAllText(file);
        }

        Start(Files["LoaderScreenInstaller.xml"]);
        Step(60);
    }

    protected override void Bind(Bindings bindings) => bindings.Instance(_assets);

    [Theory]
    [InlineData("Hello")]
    [InlineData("")]
    [InlineData(null)]
    public void An_alert_shows_its_text_and_calls_back_after_it_has_closed(string? title)
    {
        var closed = 0;
        ScreenType.PopupAlert.Open(new AlertContext(title, "Well", () => closed += ScreenType.PopupAlert.IsOpened() ? 100 : 1));
        var alert = Open(ScreenType.PopupAlert);
        Assert.Equal(!string.IsNullOrEmpty(title), alert.GetText(TextRole.Title)!.Text.Node.IsActive);
        Assert.Equal("Well", TextOf(alert, TextRole.Description));
        Click(alert, ButtonRole.Ok);
        Assert.Equal((1, false), (closed, ScreenType.PopupAlert.IsOpened()));

        ScreenType.PopupAlert.Open(new AlertContext("Again", "", null));
        Click(alert, ButtonRole.Ok);
        Assert.Equal(1, closed);
    }

    [Theory]
    [InlineData(VideoAdResult.Error, true)]
    [InlineData(VideoAdResult.NotAvailable, true)]
    [InlineData(VideoAdResult.UserCancel, false)]
    [InlineData(VideoAdResult.Rewarded, false)]
    public void An_alert_appears_if_a_video_couldnt_be_shown(VideoAdResult result, bool isOpen)
    {
        var content = new Storage();
        content.AddFileBinary("phrases", new Amf { ["1"] = new Amf { ["id"] = 1, ["code"] = "PopupAlert_VideoError_header", ["title"] = "Dark" } });
        PopupAlertWindow.ShowVideoErrorNotificationIfNeeded(result, content);
        Assert.Equal(isOpen, ScreenType.PopupAlert.IsOpened());
        Assert.True(!isOpen || TextOf(Open(ScreenType.PopupAlert), TextRole.Title) == "Dark");
    }

    [Fact]
    public void The_common_popup_shows_a_chest_its_own_picture_or_none()
    {
        var content = new Storage();
        content.AddFileBinary("lootboxes", new Amf { ["1"] = new Amf { ["id"] = 1, ["iconPathCoverClosed"] = "icons/chests/pot-closed" } });
        var cases = new (bool HideIcon, bool HasChest, StateRole State, string Picture)[]
        {
            (true, true, StateRole.ContentTextWithImage, "icons/chests/pot-closed"),
            (false, false, StateRole.ContentTextWithImage, "icons/clock"),
            (true, false, StateRole.ContentText, ""),
        };
        foreach (var (hideIcon, hasChest, state, picture) in cases)
        {
            ScreenType.PopupCommon.Open(new PopupCommonWindow.Context
            {
                Title = "T", Text = "Long", HideIcon = hideIcon, Lootbox = hasChest ? content.Lootboxes[1] : null
            });
            var popup = Open(ScreenType.PopupCommon);
            var cover = popup.GetImage(ImageRole.ChestCover)!;
            Assert.Equal((state, picture), (popup.LastState, cover.Node.IsActive ? cover.Sprite!.Name : ""));
            Assert.Equal("Long", TextOf(popup, picture == "" ? TextRole.DescriptionFull : TextRole.Description));
            Click(popup, ButtonRole.Exit);
            Assert.False(ScreenType.PopupCommon.IsOpened());
        }
    }

    [Theory]
    [InlineData(StateRole.Exit, ButtonRole.Left)]
    [InlineData(StateRole.SocialProfileMerge, ButtonRole.Right)]
    [InlineData(StateRole.SocialLogOut, ButtonRole.Left)]
    [InlineData(StateRole.Reset, null)]
    public void Only_one_of_two_options_confirms_a_question(StateRole question, ButtonRole? confirming)
    {
        foreach (var role in new[] { ButtonRole.Left, ButtonRole.Right, ButtonRole.Exit, ButtonRole.Cancel })
        {
            var calls = 0;
            ScreenType.PopupTwoOptions.Open(new TwoOptionsWindow.Context { StateRole = question, Callback = () => calls++ });
            Click(Open(ScreenType.PopupTwoOptions), role);
            var closes = confirming != null || role is ButtonRole.Exit or ButtonRole.Cancel;
            Assert.Equal((role == confirming ? 1 : 0, !closes), (calls, ScreenType.PopupTwoOptions.IsOpened()));
            ScreenType.PopupTwoOptions.Close();
        }
    }

    [Fact]
    public void Questions_show_the_names_of_networks_and_players_as_plain_text()
    {
        Assert.Contains("Brennic", Ask(new() { StateRole = StateRole.SocialLogOut, SocNet = SocialNets.Brennic }));
        Assert.DoesNotContain("Apple", Ask(new() { StateRole = StateRole.SocialLogOut, SocNet = SocialNets.SignInWithApple }));
        var merge = Ask(new() { StateRole = StateRole.SocialProfileMerge, ProfileNameOne = "Ann", ProfileNameSecond = "<size=900%>Bob" });
        Assert.Contains("Ann", merge);
        Assert.Contains(PlayerText.Literal("<size=900%>Bob"), merge);

        string Ask(TwoOptionsWindow.Context context)
        {
            ScreenType.PopupTwoOptions.Open(context);
            var popup = Open(ScreenType.PopupTwoOptions);
            var text = popup.Refs.Texts.Single(t => t.Role == TextRole.Description && t.Text.Node.IsActive).Value;
            ScreenType.PopupTwoOptions.Close();
            return text;
        }
    }

    [Fact]
    public void Popups_grow_and_play_a_sound_each_time_they_open()
    {
        var heard = 0;
        _assets.Set(path => path == "ui/open" ? new SoundActionChainConfig() : null);
        using var listening = Streams.Subscribe<SoundActionChainConfig, object>(SoundEvent.ExecuteChain, (_, _) => heard++);
        for (var i = 0; i < 2; i++)
        {
            ScreenType.PopupAlert.Open(new AlertContext("Up", "And away", null));
            var box = Open(ScreenType.PopupAlert).Node.GetInChildren<PopIn>()!.Node;
            Assert.Equal((i + 1, 0.6f), (heard, box.LocalScale.X));
            Step(12);
            Assert.True(box.LocalScale.X > 1f);
            Step(12);
            Assert.Equal(1f, box.LocalScale.X);
            ScreenType.PopupAlert.Close();
        }
    }

    [Fact]
    public void The_popup_about_a_lost_connection_opens_once_and_fades_before_the_game_continues()
    {
        var goesOn = 0;
        ScreenType.PopupNetworkError.OpenWithOnCloseCallback<PopupNetworkErrorView>(_ => goesOn++, unique: true);
        ScreenType.PopupNetworkError.Open(unique: true);
        Assert.Equal(1, UIController.GetOpenedScreens()!.Count(type => type == ScreenType.PopupNetworkError));
        Click(Open(ScreenType.PopupNetworkError), ButtonRole.Ok);
        Assert.Equal(0, goesOn);
        Step(30);
        Assert.Equal((1, false), (goesOn, ScreenType.PopupNetworkError.IsOpened()));
        ScreenType.PopupNetworkError.Open();
        Step(30);
        Assert.Equal(1f, Open(ScreenType.PopupNetworkError).Node.Children[0].Get<Engine.Ui.AlphaGroup>()!.Alpha);
    }

    [Fact]
    public void A_hint_closes_by_itself_but_doesnt_close_the_next_one()
    {
        ScreenType.Hint.Open("one");
        Step(60);
        ScreenType.Hint.Close();
        ScreenType.Hint.Open("two");
        Step(240);
        Assert.Equal("two", TextOf(Open(ScreenType.Hint), TextRole.Description));
        Step(60);
        Assert.False(ScreenType.Hint.IsOpened());
    }

    [Fact]
    public void The_loading_screen_shows_its_progress_and_a_tip()
    {
        ScreenType.MainLoadingSplashScreen.Open();
        var splash = (MainLoadingSplashScreen)Open(ScreenType.MainLoadingSplashScreen);
        Assert.Equal((0f, "Peeling potatoes"), Shown());
        Streams.Raise(SyncEvent.StorageElementLoaded, 0.12f);
        Assert.Equal((0.12f, "Sharpening spoons"), Shown());
        Streams.Raise(SyncEvent.StorageElementLoaded, 1f);
        Assert.Equal((1f, "Regretting the salt"), Shown());
        ScreenType.MainLoadingSplashScreen.Close();
        Streams.Raise(SyncEvent.StorageElementLoaded, 0f);
        Assert.Equal(1f, Shown().Progress);

        (float Progress, string Tip) Shown() => (splash.GetSlider(SliderRole.Progress)!.Value, TextOf(splash, TextRole.Tip));
    }

    /// <summary>The picture still fades out, but the player can already use what is behind it.</summary>
    [Fact]
    public void A_loading_screen_that_has_closed_lets_clicks_through()
    {
        ScreenType.LoadingSplashScreen.Open();
        Step(3);
        var cover = Open(ScreenType.LoadingSplashScreen).Node;
        Assert.True(TopInTheMiddle()?.IsUnder(cover));
        ScreenType.LoadingSplashScreen.Close();
        ScreenType.LockScreen.Open();
        Step();
        Assert.Equal((false, true), (ScreenType.LoadingSplashScreen.IsOpened(), cover.IsActive));
        Assert.True(TopInTheMiddle()?.IsUnder(Open(ScreenType.LockScreen).Node));

        // It covers the game again at once if it opens in the meantime.
        ScreenType.LoadingSplashScreen.Open();
        Step(30);
        Assert.True(TopInTheMiddle()?.IsUnder(cover));
        ScreenType.LoadingSplashScreen.Close();
        Step(30);
        Assert.False(cover.IsActive);

        // The player hasn't seen this one.
        ScreenType.LoadingSplashScreen.Open();
        ScreenType.LoadingSplashScreen.Close();
        Assert.False(cover.IsActive);

        Kesh.Engine.Tree.Node? TopInTheMiddle() => Stage.Pointers.Top(Stage.Size / 2f);
    }

    [Theory]
    [InlineData("a\nb\nc\nd", 0.24f, "a")]
    [InlineData("a\nb\\nc\nd", 0.25f, "b")]
    [InlineData("a\nb\nc\nd", 0.99f, "d")]
    [InlineData("a", 0.5f, "a")]
    [InlineData(null, 0.5f, "")]
    public void Each_tip_is_shown_for_an_equal_part_of_the_progress(string? lines, float part, string expected)
    {
        ResourceManagerExt.Source = new OneFile(lines == null ? null : new Amf { ["progressbarPhrasesText"] = lines }.Encode());
        var splash = new MainLoadingSplashScreen();
        splash.SetHints();
        Assert.Equal(expected, splash.GetTip(part));
        Assert.Equal(lines == null, Problems.Any(line => line.Contains("Missing template loaderPhrasesSettings")));
    }

    [Fact]
    public void The_lock_screen_shows_a_reason_or_its_default_text()
    {
        ScreenType.LockScreen.Open(new LockWindow.Context { Message = "Soup first" });
        Assert.Equal("Soup first", TextOf(Open(ScreenType.LockScreen), TextRole.Description));
        ScreenType.LockScreen.Close();
        ScreenType.LockScreen.Open();
        Assert.StartsWith("The game is closed", TextOf(Open(ScreenType.LockScreen), TextRole.Description));
    }

    [Fact]
    public void A_disabled_feature_says_so_at_every_touch()
    {
        Scene.Get<Kesh.Content.Facts.BattleSettings>().FxDisabled = "notices/notification";
        var button = Show("""<item size="100 100" at="top 0 -200"><button role="Ok"><component type="DisabledFeature"/></button></item>""")
            .Get<ReferenceView>()!.GetButton(ButtonRole.Ok)!.Button;
        button.Click();
        button.Click();
        var notices = Canvas.Children.Where(node => node.Get<Kesh.Client.Foundation.Pools.FxCacheObserver>() != null).ToList();
        Assert.Equal([button.Node.WorldPosition, button.Node.WorldPosition], notices.Select(notice => notice.WorldPosition));
        Step(320);
        Assert.DoesNotContain(Canvas.Children, node => node.ActiveSelf && notices.Contains(node));
    }

    [Theory]
    [InlineData("top-left")]
    [InlineData("top-right")]
    public void The_notice_of_a_disabled_feature_stays_inside_the_window(string corner)
    {
        Scene.Get<Kesh.Content.Facts.BattleSettings>().FxDisabled = "notices/notification";
        Show($"""<item size="100 100" at="{corner} 0 -200"><button role="Ok"><component type="DisabledFeature"/></button></item>""")
            .Get<ReferenceView>()!.GetButton(ButtonRole.Ok)!.Button.Click();
        var notice = Canvas.Children.Single(node => node.Get<Kesh.Client.Foundation.Pools.FxCacheObserver>() != null).Rect!.WorldBox;
        var window = Canvas.Rect!.WorldBox;
        Assert.True(notice.Min.X >= window.Min.X && notice.Max.X <= window.Max.X, $"{notice} in {window}");
    }

    private static Window Open(ScreenType type) => UIController.GetScreenInfo(type)!.Views[0];

    private static string TextOf(Window window, TextRole role) => window.GetText(role)!.Value;

    private static void Click(Window window, ButtonRole role) => window.GetButton(role)!.Button.Click();

    private sealed class OneFile(byte[]? bytes) : IAssetSource
    {
        public T? Load<T>(string path)
            where T : class => bytes as T;
    }
}
