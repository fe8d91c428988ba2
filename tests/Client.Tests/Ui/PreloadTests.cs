/*
 * Starts scenes whose screens are built ahead of time and follows what the player would see
 * meanwhile. The tests set the app phase and subscribe to the event streams first, then call
 * Start, which already does a part of the work, and step a few frames to let the rest happen. They
 * cover the order of closings as well as screens whose construction fails.
 */
using Kesh.Client.Foundation;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.Ui;

public class PreloadTests : ScreenFixture
{
    private readonly List<string> _closed = [];

    [Fact]
    public void After_a_battle_the_splash_stays_until_the_preloaded_screens_are_ready()
    {
        Files["deck.xml"] = Files["splash.xml"] = "<window class='TestWindow'/>";
        App.AppPhase.Value = AppPhase.Battle;
        // The subscription must come before Start: Deck is already open when Start returns, so the
        // splash has closed once by then.
        using var closing = Streams.Subscribe<ScreenType>(UiEvent.ScreenClosed, type => _closed.Add(type.ToString()));
        Start("""
            <screens>
              <screen type="LoadingSplashScreen" src="splash"/> <screen type="Quests" src="deck"/>
              <screen type="Deck" src="deck" preload="true"/> <screen type="Bank" src="deck" preload="true"/>
              <always src="deck"/>
            </screens>
            """);

        // The splash is open already in the first frame, so that the player never sees an empty window.
        Assert.True(ScreenType.LoadingSplashScreen.IsOpened());
        // Deck is open behind the splash at this moment, because preloading has begun within
        // Start.
        Assert.True(ScreenType.Deck.IsOpened());
        Step(3);

        // The splash closes before each of the two preloaded screens opens, and opens again above it. Then the two
        // screens close, and finally the splash.
        Assert.Equal(["LoadingSplashScreen", "LoadingSplashScreen", "Deck", "Bank", "LoadingSplashScreen"], _closed);
        Assert.Empty(UIController.GetOpenedScreens()!);
        Assert.True(Canvas.Children[0].ActiveSelf);
        Assert.False(App.IsUiPreloading.Value);
    }

    [Fact]
    public void A_screen_that_cant_be_built_is_reported_and_doesnt_stop_the_start()
    {
        Files["bad.xml"] = "<window class='FailingWindow'/>";
        var (reports, delay) = (new List<string>(), (Task?)null);
        // Home isn't lazy and is built within Start, so both subscriptions have to exist before
        // it.
        using var reporting = Streams.Subscribe<string>(UiEvent.DevCriticalError, reports.Add);
        using var delaying = Streams.Subscribe<Task>(UiEvent.DelaySceneChanging, task => delay = task);
        Start("<screens><screen type='Home' src='bad'/></screens>");
        Assert.StartsWith("#ui# Exception while AddToCache! \nScreen: Home, \ninstaller: TestScreens", Assert.Single(reports));
        Assert.False(App.IsUiPreloading.Value);
        // The scene change waits for this task. It must complete successfully even though the
        // screen failed, or the start would hang.
        Assert.True(delay!.IsCompletedSuccessfully);
    }

    [Fact]
    public void The_splash_closes_even_if_a_screen_behind_it_cant_be_built()
    {
        Files["bad.xml"] = "<window class='FailingWindow'/>";
        Files["splash.xml"] = Files["deck.xml"] = "<window/>";
        // The phase is set before Start, as the splash is used when the player comes from a
        // battle.
        App.AppPhase.Value = AppPhase.Battle;
        Start("""
            <screens>
              <screen type="LoadingSplashScreen" src="splash"/>
              <screen type="Deck" src="deck" preload="true"/> <screen type="Home" src="bad" preload="true"/>
            </screens>
            """);
        Step(3);
        Assert.False(ScreenType.LoadingSplashScreen.IsOpened());
    }
}
