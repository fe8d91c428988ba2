using Kesh.Client.App;
using Kesh.Client.App.Player;
using Kesh.Client.App.Player.Shop;
using Kesh.Client.App.StartPopups;
using Kesh.Client.Platform.Offers;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Net.Commands;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Client.Tests.Platform;

public sealed class OffersControllerTests : IDisposable
{
    private static readonly DateTime Noon = new(2027, 1, 1, 12, 0, 0, DateTimeKind.Utc);

    private readonly CapturedLog _log = new();
    private readonly FrameLoop _loop = new();
    private readonly Kesh.Client.App.AppContext _app = new();
    private readonly ServerTime _time = new(TimeProvider.System);
    private readonly Storage _storage = new();
    private readonly UserInfo _user;
    private readonly ScreenQueueController _queue;
    private readonly OffersController _offers;
    private readonly List<string> _sent = [];
    private readonly IDisposable _server;
    private Amf _reply = Amf.NewArray();

    public OffersControllerTests()
    {
        _storage.UseFolder(Path.Combine(System.AppContext.BaseDirectory, "content"));
        _storage.PrepareSpecialContent();
        _time.SetServerTimestamp(Noon);
        _user = new UserInfo(_time, new PersistentSettings());
        _user.SetStorage(_storage);
        _server = Streams.Subscribe<CommandBase>(SyncEvent.SendEsrvCommand, command =>
        {
            _sent.Add(command.Rc);
            command.OnSuccess?.Invoke(_reply);
        });
        _app.AppPhase.Value = AppPhase.Base;
        _app.TopScreen.Value = ScreenType.Home;
        _queue = new ScreenQueueController(_app);
        _queue.Initialize();
        _offers = new OffersController(_user, _app, _queue, _time);
    }

    /// <summary>There is no scene here, which the queue says whenever it would open something.</summary>
    private IEnumerable<string> Shown => _log.Lines.Where(static line => line.Contains($"{ScreenType.PopupOffer}"));

    public void Dispose()
    {
        _offers.Dispose();
        _queue.Dispose();
        _server.Dispose();
        _loop.Dispose();
        _log.Dispose();
    }

    [Fact]
    public void The_list_is_asked_for_a_second_after_the_first_offer_ends()
    {
        AddOffer(Noon.AddMinutes(5));
        AddOffer(Noon);
        _offers.Initialize();
        At(Noon.AddMinutes(5));
        Assert.Empty(_sent);
        At(Noon.AddMinutes(5).AddSeconds(1));
        Assert.Equal(["getCurrentOffers"], _sent);
        At(Noon.AddHours(1));
        Assert.Single(_sent);
    }

    [Fact]
    public void Nothing_is_asked_for_in_a_battle()
    {
        AddOffer(Noon.AddMinutes(5));
        _offers.Initialize();
        _app.AppPhase.Value = AppPhase.Battle;
        At(Noon.AddHours(1));
        Assert.Empty(_sent);
    }

    [Fact]
    public void A_new_offer_opens_by_itself_and_is_counted()
    {
        var id = _storage.Offers.Values.First(static offer => !offer.VisualTypeIsVideo && !offer.VisualTypeIsChain).Id;
        _reply = new Amf { ["data"] = new Amf { ["offers"] = new Amf { [$"{id}"] = new Amf { ["duration"] = (double)Noon.AddDays(1).GetUnixTimeStamp() } } } };
        _offers.Initialize();
        _user.RatingMax.Value = 100;
        Assert.Equal(["getCurrentOffers", "clientUserEvent"], _sent);
        Assert.Single(Shown);

        // Known by now.
        _user.RatingMax.Value = 200;
        Assert.Single(Shown);
    }

    [Fact]
    public void A_video_offer_waits_for_a_video()
    {
        var id = _storage.Offers.Values.First(static offer => offer.VisualTypeIsVideo).Id;
        var offer = new AdOfferInfo(id, Noon, Noon.AddDays(1), _storage);
        Assert.False(_offers.CanShowOffer(offer, withEvent: true));
        _app.IsAdAvail.Value = true;
        Assert.True(_offers.CanShowOffer(offer, withEvent: false));
        offer.AdUpdateTime = _time.UtcNow;
        Assert.False(_offers.CanShowOffer(offer, withEvent: true));
        Assert.Empty(_sent);
    }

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
