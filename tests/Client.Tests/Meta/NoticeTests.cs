/*
 * Drives popups, hints, loading screens and short notices on a simulated stage and checks what the
 * player would see, hear and be able to click. The constructor registers the assets, copies the
 * screen files into Files, starts the app and runs 60 frames, so a test begins with a working
 * screen manager. A typical test opens a ScreenType, fetches its window with Open, clicks a button
 * or steps some frames, and then reads texts, boxes and open states. Durations are checked by the
 * frames passed to Step, so changing an animation or a display time can break these counts.
 * ResourceManagerExt.Source and BuiltinStorage are static, and xUnit creates the class again for
 * each test case, so the constructor sets them anew each time.
 */
using System.Numerics;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Pools;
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
using Kesh.Content.Facts;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Meta;

/// <summary>Tests popups and other notices. The real screen manager opens them from their real files.</summary>
public class NoticeTests : ScreenFixture
{
    private const string NoticeFile = "notices/notification";

    /// <summary>
    /// The same object serves as the static resource source and as the instance in the container.
    /// Tests put their own files into it with Set.
    /// </summary>
    private readonly GameAssets _assets;

    public NoticeTests()
    {
        // This assignment has to come before Start, because Bind hands out _assets and would
        // otherwise pass on null.
        ResourceManagerExt.Source = _assets = new GameAssets(Stage, Path.Combine(System.AppContext.BaseDirectory, "content"));
        BuiltinStorage.GetLanguageCode = () => "en";
        BuiltinStorage.Forget();
        var folder = AssetFolder.Path("screens");
        foreach (var file in Directory.EnumerateFiles(folder, "*.*", SearchOption.AllDirectories))
        {
            // The key is the path below the screens folder with forward slashes on any system, so
            // that "LoaderScreenInstaller.xml" and files in subfolders are found under the same
            // names everywhere.
            Files[Path.GetRelativePath(folder, file).Replace('\\', '/')] = File.ReadAllText(file);
        }

        Start(Files["LoaderScreenInstaller.xml"]);
        Step(60);
    }

    /// <summary>The visible notices, starting with the oldest.</summary>
    private List<Node> Notices =>
        [.. Canvas.Children.Where(static node => node.ActiveSelf && node.Get<AlphaGroup>()?.Alpha != 0f && node.Get<Notice>() != null)];

    protected override void Bind(Bindings bindings) => bindings.Instance(_assets);

    [Theory]
    [InlineData("Hello")]
    [InlineData("")]
    [InlineData(null)]
    public void An_alert_shows_its_text_and_calls_back_after_it_has_closed(string? title)
    {
        // The callback adds 1 if the popup is already closed and 100 if it is still open. A total
        // of 1 therefore proves both a single call and the right order; a call that came too early
        // would give 100.
        var closed = 0;
        ScreenType.PopupAlert.Open(new AlertContext(title, "Well", () => closed += ScreenType.PopupAlert.IsOpened() ? 100 : 1));
        var alert = Open(ScreenType.PopupAlert);
        // A null title and an empty one are treated alike: the title's node is inactive, so it
        // leaves no blank heading.
        Assert.Equal(!string.IsNullOrEmpty(title), alert.GetText(TextRole.Title)!.Text.Node.IsActive);
        Assert.Equal("Well", TextOf(alert, TextRole.Description));
        Click(alert, ButtonRole.Ok);
        Assert.Equal((1, false), (closed, ScreenType.PopupAlert.IsOpened()));

        // The window object from the first opening is clicked again here. The count must stay at
        // 1, so a null callback has to replace the earlier one and must not fail when the popup
        // closes.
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
        // The title comes from the phrase with this code, so "Dark" appears only if the popup
        // looks it up in the storage it was given.
        content.AddFileBinary("phrases", new Amf { ["1"] = new Amf { ["id"] = 1, ["code"] = "PopupAlert_VideoError_header", ["title"] = "Dark" } });
        PopupAlertWindow.ShowVideoErrorNotificationIfNeeded(result, content);
        Assert.Equal(isOpen, ScreenType.PopupAlert.IsOpened());
        // The text is read only if the popup should be open; for the other results the left side
        // is already true and no window is fetched.
        Assert.True(!isOpen || TextOf(Open(ScreenType.PopupAlert), TextRole.Title) == "Dark");
    }

    [Fact]
    public void The_common_popup_shows_a_chest_its_own_picture_or_none()
    {
        var content = new Storage();
        content.AddFileBinary("lootboxes", new Amf { ["1"] = new Amf { ["id"] = 1, ["iconPathCoverClosed"] = "icons/chests/pot-closed" } });
        // A chest takes precedence over HideIcon: the first case hides the icon and still shows
        // the chest's cover. Without a chest, HideIcon decides between the clock and a layout that
        // has only text.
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
            // An inactive cover counts as an empty name, so a sprite left over from an earlier
            // case doesn't matter while it is hidden.
            Assert.Equal((state, picture), (popup.LastState, cover.Node.IsActive ? cover.Sprite!.Name : ""));
            // The layout without a picture puts the text into a different field, DescriptionFull.
            Assert.Equal("Long", TextOf(popup, picture == "" ? TextRole.DescriptionFull : TextRole.Description));
            Click(popup, ButtonRole.Exit);
            Assert.False(ScreenType.PopupCommon.IsOpened());
        }
    }

    /// <summary>
    /// A null button means that neither option confirms the question, so none of the four buttons
    /// may run the callback.
    /// </summary>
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
            // If the question has a confirming button, all four buttons close the popup. For
            // Reset, the left and right buttons leave it open, and just Exit and Cancel close it.
            // Clicking Left there gives (0, true): no call, still open.
            var closes = confirming != null || role is ButtonRole.Exit or ButtonRole.Cancel;
            Assert.Equal((role == confirming ? 1 : 0, !closes), (calls, ScreenType.PopupTwoOptions.IsOpened()));
            // Reset can leave the popup open after a click, and the next round has to start with a
            // closed one.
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
        // The name contains markup that would enlarge the text. It has to arrive in the form that
        // PlayerText.Literal gives it, so a player can't change the look of the question.
        Assert.Contains(PlayerText.Literal("<size=900%>Bob"), merge);

        string Ask(TwoOptionsWindow.Context context)
        {
            ScreenType.PopupTwoOptions.Open(context);
            var popup = Open(ScreenType.PopupTwoOptions);
            // The window can have several texts with the Description role, so TextOf might read a
            // hidden one. Single also fails if no description is active or if more than one is.
            var text = popup.Refs.Texts.Single(t => t.Role == TextRole.Description && t.Text.Node.IsActive).Value;
            ScreenType.PopupTwoOptions.Close();
            return text;
        }
    }

    [Fact]
    public void Popups_grow_and_play_a_sound_each_time_they_open()
    {
        var heard = 0;
        // Only the path "ui/open" gets a sound chain, so the count below can't come from another
        // sound file in these assets.
        _assets.Set(path => path == "ui/open" ? new SoundActionChainConfig() : null);
        using var listening = Streams.Subscribe<SoundActionChainConfig, object>(SoundEvent.ExecuteChain, (_, _) => heard++);
        for (var i = 0; i < 2; i++)
        {
            ScreenType.PopupAlert.Open(new AlertContext("Up", "And away", null));
            var box = Open(ScreenType.PopupAlert).Node.GetInChildren<PopIn>()!.Node;
            // Right after opening, the box is at 0.86 of its size and the sound has been
            // requested. The second round expects a count of 2, which also shows that closing
            // requested no sound.
            Assert.Equal((i + 1, 0.86f), (heard, box.LocalScale.X));
            // The box overshoots: after 12 frames it is larger than its final size, and after 24
            // it is exactly 1 again. Both numbers depend on the length and curve of the animation.
            Step(12);
            Assert.True(box.LocalScale.X > 1f);
            Step(12);
            Assert.Equal(1f, box.LocalScale.X);
            ScreenType.PopupAlert.Close();
        }
    }

    [Fact]
    public void The_popup_about_a_lost_connection_opens_once_and_closes_before_the_game_continues()
    {
        var goesOn = 0;
        // Both requests are unique, so the second must neither add another popup nor drop the
        // callback that came with the first.
        ScreenType.PopupNetworkError.OpenWithOnCloseCallback<PopupNetworkErrorView>(_ => goesOn++, unique: true);
        ScreenType.PopupNetworkError.Open(unique: true);
        Assert.Equal(1, UIController.GetOpenedScreens()!.Count(type => type == ScreenType.PopupNetworkError));
        // The callback must not run while the popup is still open; it is due after the click.
        Assert.Equal(0, goesOn);
        Click(Open(ScreenType.PopupNetworkError), ButtonRole.Ok);
        Step();
        Assert.Equal((1, false), (goesOn, ScreenType.PopupNetworkError.IsOpened()));
    }

    [Fact]
    public void A_hint_closes_by_itself_but_doesnt_close_the_next_one()
    {
        ScreenType.Hint.Open("one");
        Step(60);
        ScreenType.Hint.Close();
        ScreenType.Hint.Open("two");
        // The second hint has been open for 240 frames and 300 have passed since the first one
        // opened. A hint lasts at most 300 frames, as the end of this test shows, so a timer left
        // over from the first would have closed the second by now.
        Step(240);
        Assert.Equal("two", TextOf(Open(ScreenType.Hint), TextRole.Description));
        Step(60);
        Assert.False(ScreenType.Hint.IsOpened());
    }

    /// <summary>It explains something in the window below, which the player has left.</summary>
    [Fact]
    public void A_hint_closes_when_another_window_opens_or_closes()
    {
        ScreenType.Hint.Open("one");
        // The hint survives 30 frames on its own, so its closing one frame after the alert opens
        // is caused by the alert and not by its own timer.
        Step(30);
        Assert.True(ScreenType.Hint.IsOpened());
        ScreenType.PopupAlert.Open(new AlertContext("", "Well", null));
        Step();
        Assert.False(ScreenType.Hint.IsOpened());
        // This hint opens while the alert is already there, so now the closing of the alert has to
        // remove it.
        ScreenType.Hint.Open("two");
        Step(30);
        Assert.True(ScreenType.Hint.IsOpened());
        ScreenType.PopupAlert.Close();
        Step();
        Assert.False(ScreenType.Hint.IsOpened());
    }

    [Fact]
    public void A_hint_stays_when_a_bubble_opens_or_closes()
    {
        ScreenType.Hint.Open("one");
        // The two events are raised by hand and no bubble is really opened, which tests just the
        // reaction to the screen type that they carry.
        Streams.Raise(UiEvent.ScreenOpened, new ScreenOpeningInfo(default, ScreenType.InfoBubble));
        Streams.Raise(UiEvent.ScreenClosed, ScreenType.InfoBubble);
        Step(3);
        Assert.True(ScreenType.Hint.IsOpened());
    }

    [Fact]
    public void The_loading_screen_shows_its_progress_and_a_tip()
    {
        // With four tips, each covers a quarter of the progress: 0.3 falls into the second
        // quarter, and 1, which lies past the last boundary, still shows the fourth tip.
        var tips = new Amf { ["progressbarPhrasesText"] = "Peeling potatoes\nSharpening spoons\nTasting the soup\nRegretting the salt" }.Encode();
        _assets.Set(path => path.EndsWith("/loaderPhrasesSettings.amf", StringComparison.Ordinal) ? tips : null);
        ScreenType.MainLoadingSplashScreen.Open();
        var splash = (MainLoadingSplashScreen)Open(ScreenType.MainLoadingSplashScreen);
        Assert.Equal((0f, "Peeling potatoes"), Shown());
        Streams.Raise(SyncEvent.StorageElementLoaded, 0.3f);
        Assert.Equal((0.3f, "Sharpening spoons"), Shown());
        Streams.Raise(SyncEvent.StorageElementLoaded, 1f);
        Assert.Equal((1f, "Regretting the salt"), Shown());
        ScreenType.MainLoadingSplashScreen.Close();
        // After closing, the screen must ignore progress events, so the slider keeps its last
        // value of 1.
        Streams.Raise(SyncEvent.StorageElementLoaded, 0f);
        Assert.Equal(1f, Shown().Progress);

        (float Progress, string Tip) Shown() => (splash.GetSlider(SliderRole.Progress)!.Value, TextOf(splash, TextRole.Tip));
    }

    /// <summary>The previous frame is only a picture: what is open now takes the clicks.</summary>
    [Theory]
    [InlineData(ScreenType.LockScreen, true)]
    [InlineData(ScreenType.LoadingSplashScreen, true)]
    [InlineData(ScreenType.Waiting, false)]
    public void A_visible_window_dissolves_but_lets_clicks_through_at_once(ScreenType screen, bool dissolves)
    {
        screen.Open();
        Step(3);
        // Ends any dissolve that opening has started, so that the opacity checked after closing
        // comes from the closing alone.
        Stage.Dissolve.End();
        var window = Open(screen).Node;
        Assert.True(TopInTheMiddle()?.IsUnder(window));
        screen.Close();
        // An opacity of 1 means that the dissolve has just begun. The window itself is inactive at
        // once, even though its picture can still be seen.
        Assert.Equal((dissolves, false), (Stage.Dissolve.Opacity == 1f, window.IsActive));
        Assert.Null(TopInTheMiddle());

        // A window that opens again meanwhile stays.
        screen.Open();
        // By now 30 frames have passed since the reopening, so anything the earlier closing still
        // had to finish must not have taken the new window away.
        Step(30);
        Assert.True(TopInTheMiddle()?.IsUnder(window));

        // Asks the real pointer lookup for the topmost node at the centre of the stage. Null means
        // that nothing there would take a click.
        Node? TopInTheMiddle() => Stage.Pointers.Top(Stage.Size / 2f);
    }

    [Fact]
    public void While_only_a_loading_screen_can_be_seen_the_previous_frame_stays()
    {
        // The hint opened next doesn't count as something to see, because it lies below the
        // loading screen. An alert opened after the loading screen does count, as the end of the
        // test shows.
        ScreenType.LoadingSplashScreen.Open();
        ScreenType.Hint.Open("below");
        Assert.True(Stage.Dissolve.IsLoading);
        ScreenType.LoadingSplashScreen.Close();
        Assert.False(Stage.Dissolve.IsLoading);
        ScreenType.LoadingSplashScreen.Open();
        ScreenType.PopupAlert.Open(new AlertContext("Read", "this", null));
        Assert.False(Stage.Dissolve.IsLoading);
    }

    /// <summary>While the player pays, both windows would darken the shop.</summary>
    [Fact]
    public void The_waiting_screen_is_invisible_below_other_windows_but_still_blocks_clicks()
    {
        ScreenType.Waiting.Open();
        var look = Open(ScreenType.Waiting).Node.Children[0].Get<AlphaGroup>()!;
        // The second round shows that the screen hides again after it has come back, not just the
        // first time.
        for (var i = 0; i < 2; i++)
        {
            Step(2);
            ScreenType.PopupAlert.Open(new AlertContext("Pay", "up", null));
            Step(60);
            // The alpha is 0 but the node stays active; deactivating it instead would take it out
            // of the way of clicks.
            Assert.Equal((0f, true), (look.Alpha, look.Node.IsActive));
            ScreenType.PopupAlert.Close();
            Step(60);
            Assert.Equal(1f, look.Alpha);
        }
    }

    /// <summary>
    /// Four tips split the progress at 0.25, 0.5 and 0.75, so 0.24 gives "a" and 0.25 already gives
    /// "b". The second case has a backslash followed by n between b and c, which must also split
    /// the lines: with only three tips, 0.25 would still fall to "a". Null stands for a missing
    /// file and gives an empty tip.
    /// </summary>
    [Theory]
    [InlineData("a\nb\nc\nd", 0.24f, "a")]
    [InlineData("a\nb\\nc\nd", 0.25f, "b")]
    [InlineData("a\nb\nc\nd", 0.99f, "d")]
    [InlineData("a", 0.5f, "a")]
    [InlineData(null, 0.5f, "")]
    public void Each_tip_is_shown_for_an_equal_part_of_the_progress(string? lines, float part, string expected)
    {
        // Replaces the source from the constructor before SetHints reads it. The splash screen is
        // created directly, without the screen manager.
        ResourceManagerExt.Source = new OneFile(lines == null ? null : new Amf { ["progressbarPhrasesText"] = lines }.Encode());
        var splash = new MainLoadingSplashScreen();
        splash.SetHints();
        Assert.Equal(expected, splash.GetTip(part));
        // A missing file has to be reported as a problem, and a file that exists must not be.
        Assert.Equal(lines == null, Problems.Any(line => line.Contains("Missing template loaderPhrasesSettings")));
    }

    [Fact]
    public void The_lock_screen_shows_a_reason_or_its_default_text()
    {
        ScreenType.LockScreen.Open(new LockWindow.Context { Message = "Soup first" });
        Assert.Equal("Soup first", TextOf(Open(ScreenType.LockScreen), TextRole.Description));
        ScreenType.LockScreen.Close();
        // Opening without a context must bring back the default text and not keep the reason from
        // the previous opening.
        ScreenType.LockScreen.Open();
        Assert.StartsWith("The game is closed", TextOf(Open(ScreenType.LockScreen), TextRole.Description));
    }

    [Fact]
    public void A_disabled_feature_says_so_above_its_button_at_every_touch()
    {
        // The component gets the notice's path from the battle settings, so this has to be set
        // before the first click.
        Scene.Get<BattleSettings>().FxDisabled = NoticeFile;
        var button = Show("""<item size="100 100" at="top 0 -500"><button role="Ok"><component type="DisabledFeature"/></button></item>""")
            .Get<ReferenceView>()!.GetButton(ButtonRole.Ok)!.Button;
        for (var touch = 0; touch < 2; touch++)
        {
            button.Click();
            var notice = Assert.Single(Notices).Rect!.WorldBox;
            // Y grows upwards here, so the notice's lower edge touches the button's upper edge,
            // with a tolerance of 0.1.
            Assert.Equal(button.Node.Rect!.WorldBox.Max.Y, notice.Min.Y, 0.1f);
            Assert.Equal(button.Node.Rect.WorldBox.Center.X, notice.Center.X, 0.1f);
            // The second touch comes 200 frames after the first. Assert.Single then requires
            // exactly one visible notice, whether the first has gone or been replaced.
            Step(200);
        }

        Step(120);
        Assert.Empty(Notices);
    }

    [Theory]
    [InlineData("top-left", 1600, 900)]
    [InlineData("top-right", 1000, 562)]
    [InlineData("bottom-right", 480, 840)]
    public void A_notice_is_readable_and_never_leaves_the_window(string corner, int width, int height)
    {
        Stage.Size = new Vector2(width, height);
        Step();
        // The long text beside an element in a corner is the hard case, because a notice centred
        // on that element would stick out of the window.
        Tell("Adventures unlock with 12 cards. Chests in higher leagues have new ones.", Show($"""<item size="100 100" at="{corner}"/>""").Rect);
        var (window, notice, plate) = (Canvas.Rect!.WorldBox, Notices[0].Rect!, Notices[0].GetInChildren<Label>()!.Node.Parent!);
        // Converts the width from canvas units to pixels of the window, so the limits of 350 and
        // 600 mean the same at each tested size. In the 480 pixel window, 350 is about 73% of the
        // width.
        Assert.InRange(notice.WorldBox.Size.X / window.Size.X * width, 350f, 600f);
        // The box is checked every 10 frames up to frame 280, so movement during the notice's life
        // can't carry it outside unnoticed. The plate is the label's parent, not the root of the
        // notice.
        for (var frame = 0; frame < 290; frame += 10)
        {
            var box = plate.Rect!.WorldBox;
            Assert.True(window.Contains(box.Min) && window.Contains(box.Max), $"{box} in {window}");
            Step(10);
        }
    }

    /// <summary>For example, the player goes to another tab or closes the window.</summary>
    [Fact]
    public void A_notice_disappears_with_the_element_that_it_explains()
    {
        var element = Show("""<item size="100 100"/>""").Rect!;
        Tell("Not yet", element);
        Step(10);
        Assert.Single(Notices);
        // Only the element is switched off. The notice has to notice that within one frame, long
        // before its own time is over.
        element.Node.ActiveSelf = false;
        Step();
        Assert.Empty(Notices);
    }

    [Fact]
    public void Two_notices_never_cover_each_other()
    {
        Tell("The goose has left");
        Step(30);
        Tell("Your card was late");
        for (var frame = 0; frame < 250; frame += 10)
        {
            var boxes = Notices.ConvertAll(static notice => notice.GetInChildren<Label>()!.Node.Parent!.Rect!.WorldBox);
            Assert.Equal(2, boxes.Count);
            // The list starts with the oldest, so the older notice has to stay above the newer
            // one. Touching edges are allowed.
            Assert.True(boxes[0].Min.Y >= boxes[1].Max.Y, $"{boxes[0]} and {boxes[1]}");
            Step(10);
        }

        // Notices above buttons replace each other.
        Tell("Too few cards", Show("""<item size="100 100" at="bottom 0 200"/>""").Rect);
        // The second button is only 40 units from the first, so two notices would overlap here if
        // the first one stayed.
        Tell("Too few keys", Show("""<item size="100 100" at="bottom 0 240"/>""").Rect);
        Assert.Equal("Too few keys", Notices[^1].Get<ReferenceView>()!.GetText(TextRole.Title)!.Value);
        Assert.DoesNotContain(Notices, static notice => notice.Get<ReferenceView>()!.GetText(TextRole.Title)!.Value == "Too few cards");
    }

    /// <summary>
    /// Without an owner the notice belongs to no element; with one it is placed at that element and
    /// disappears with it.
    /// </summary>
    private void Tell(string text, UiRect? owner = null) => Notice.Show(
        Scene.Get<UiSharedPool>(), ResourceManagerExt.LoadResource<Template>(NoticeFile)!, Canvas, text, owner);

    /// <summary>
    /// Opens nothing: it returns the first view of a screen that the manager already knows, and
    /// throws if there is none. The window may be closed by then, so check IsOpened separately.
    /// </summary>
    private static Window Open(ScreenType type) => UIController.GetScreenInfo(type)!.Views[0];

    private static string TextOf(Window window, TextRole role) => window.GetText(role)!.Value;

    /// <summary>
    /// Calls the button directly and skips the pointer lookup, so it works even if another window
    /// covers the button. Use Stage.Pointers to test what blocks clicks.
    /// </summary>
    private static void Click(Window window, ButtonRole role) => window.GetButton(role)!.Button.Click();

    /// <summary>
    /// Answers any path with the same bytes. The result is null if there are no bytes or if the
    /// caller asks for a type other than a byte array.
    /// </summary>
    private sealed class OneFile(byte[]? bytes) : IAssetSource
    {
        public T? Load<T>(string path)
            where T : class => bytes as T;
    }
}
