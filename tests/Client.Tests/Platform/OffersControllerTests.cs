/*
 * Drives OffersController with real content, a server time that is set by hand and a fake server.
 * The constructor opens a home screen and builds the controller, but each test adds its offers
 * first and calls Initialize itself if it needs it. Commands that the controller raises land in
 * _sent and are answered at once with _reply. At moves the time and ticks the controller, so no
 * test has to wait.
 */
using Kesh.Client.Foundation;
using Kesh.Client.Platform.Offers;
using Kesh.Client.Tests.Ui;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Shop;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Net.Commands;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Platform;

public sealed class OffersControllerTests : ScreenFixture
{
    private static readonly DateTime Noon = new(2027, 1, 1, 12, 0, 0, DateTimeKind.Utc);

    private readonly ServerTime _time = new(TimeProvider.System);
    private readonly Storage _storage = new();
    private readonly UserInfo _user;
    private readonly ScreenQueueController _queue;
    private readonly OffersController _offers;
    private readonly List<string> _sent = [];
    private readonly IDisposable _server;
    /// <summary>
    /// A test that needs offers from the server must replace this empty answer before it causes a
    /// request.
    /// </summary>
    private Amf _reply = Amf.NewArray();

    public OffersControllerTests()
    {
        _storage.UseFolder(Path.Combine(System.AppContext.BaseDirectory, "content"));
        _storage.PrepareSpecialContent();
        _time.SetServerTimestamp(Noon);
        _user = new UserInfo(_time, new PersistentSettings());
        _user.SetStorage(_storage);
        // The answer comes inside the call that sends the command, so a test can check the outcome
        // right after the trigger.
        _server = Streams.Subscribe<CommandBase>(SyncEvent.SendEsrvCommand, command =>
        {
            _sent.Add(command.Rc);
            command.OnSuccess?.Invoke(_reply);
        });
        App.AppPhase.Value = AppPhase.Base;
        // The window files and the screen list must exist before Home is opened below.
        Files["home.xml"] = Files["offer.xml"] = """<window class="TestWindow"/>""";
        Start("""<screens id="12"> <screen type="Home" src="home"/> <screen type="PopupOffer" src="offer"/> </screens>""");
        Step(20);
        ScreenType.Home.Open();
        Step(3);
        _queue = new ScreenQueueController(App, Stage);
        _queue.Initialize();
        _offers = new OffersController(_user, App, _queue, _time);
    }

    /// <summary>
    /// The controller goes before the queue it was given, and the fixture with the app and the
    /// stage goes last.
    /// </summary>
    public override void Dispose()
    {
        _offers.Dispose();
        _queue.Dispose();
        _server.Dispose();
        base.Dispose();
    }

    [Fact]
    public void The_list_of_offers_is_requested_a_second_after_the_first_offer_ends()
    {
        // The second offer is already over at noon, so it must not cause a request. The one that
        // ends at 12:05:00 decides, which gives 12:05:01.
        AddOffer(Noon.AddMinutes(5));
        AddOffer(Noon);
        _offers.Initialize();
        At(Noon.AddMinutes(5));
        Assert.Empty(_sent);
        At(Noon.AddMinutes(5).AddSeconds(1));
        Assert.Equal(["getCurrentOffers"], _sent);
        // The empty answer brings no new offer, so even an hour later there is no second request.
        At(Noon.AddHours(1));
        Assert.Single(_sent);
    }

    [Fact]
    public void No_offers_are_requested_during_a_battle()
    {
        AddOffer(Noon.AddMinutes(5));
        _offers.Initialize();
        App.AppPhase.Value = AppPhase.Battle;
        At(Noon.AddHours(1));
        Assert.Empty(_sent);
    }

    [Fact]
    public void A_new_offer_opens_by_itself_once_and_is_reported_to_the_server()
    {
        // Video offers depend on an available video, so an offer is picked that is neither of that
        // kind nor a chain.
        var id = _storage.Offers.Values.First(static offer => !offer.VisualTypeIsVideo && !offer.VisualTypeIsChain).Id;
        // Offers are keyed by id, and "duration" carries the end of the offer as a Unix time, not
        // a length.
        _reply = new Amf { ["data"] = new Amf { ["offers"] = new Amf { [$"{id}"] = new Amf { ["duration"] = (double)Noon.AddDays(1).GetUnixTimeStamp() } } } };
        _offers.Initialize();
        _user.RatingMax.Value = 100;
        Assert.Equal(["getCurrentOffers", "clientUserEvent"], _sent);
        Assert.True(ScreenType.PopupOffer.IsOpened());

        // The game has shown this offer already. It must not open by itself again when the rating changes.
        ScreenType.PopupOffer.Close();
        Step(3);
        _user.RatingMax.Value = 200;
        Step(3);
        Assert.False(ScreenType.PopupOffer.IsOpened());
    }

    [Fact]
    public void A_video_offer_is_shown_only_while_a_video_is_available()
    {
        var id = _storage.Offers.Values.First(static offer => offer.VisualTypeIsVideo).Id;
        var offer = new AdOfferInfo(id, Noon, Noon.AddDays(1), _storage);
        Assert.False(_offers.CanShowOffer(offer, withEvent: true));
        App.IsAdAvail.Value = true;
        Assert.True(_offers.CanShowOffer(offer, withEvent: false));
        // An offer whose video was updated just now is refused although a video is available.
        offer.AdUpdateTime = _time.UtcNow;
        Assert.False(_offers.CanShowOffer(offer, withEvent: true));
        Assert.Empty(_sent);
    }

    /// <summary>
    /// Takes the first id of the content that the user doesn't have yet, so repeated calls add
    /// different offers. Each began a day before noon, and only its end varies.
    /// </summary>
    private void AddOffer(DateTime end)
    {
        var id = _storage.Offers.Keys.Except(_user.Offers.Keys).First();
        _user.Offers[id] = new OfferInfo(id, Noon.AddDays(-1), end, _storage);
    }

    private void At(DateTime time)
    {
        _time.SetServerTimestamp(time);
        _offers.Tick();
    }
}
