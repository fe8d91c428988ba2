using Kesh.Net.Rooms;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Commands;
using Kesh.Server.Commands.Fights;
using Kesh.Server.Game;
using Kesh.Server.Leaders;
using Kesh.Server.Rooms;
using Kesh.Server.Web;

namespace Kesh.Server;

/// <summary>
/// The whole server, which usually runs inside the game's process. Games log in and download the content over HTTP, and
/// send their commands over TCP, or over HTTP if TCP is blocked. Duels between two players and co-op battles use UDP.
/// </summary>
public sealed class EmbeddedServer : IDisposable
{
    private static readonly TimeSpan MatchingEvery = TimeSpan.FromMilliseconds(200);
    private static readonly TimeSpan TidyEvery = TimeSpan.FromMinutes(1);
    private static readonly TimeSpan CountEvery = TimeSpan.FromMinutes(10);

    private readonly DataLock? _lock;
    private readonly GameServer _game;
    private readonly SocketDoor _socketDoor;
    private readonly WebDoor _webDoor;
    private readonly PollingDoor _pollingDoor;
    private readonly Matchmaker _matchmaker;
    private readonly RoomServer _rooms;
    private readonly ContentFiles _content;
    private readonly JsonApi _api;
    private readonly AccountsApi _accountsApi;
    private readonly LeadersApi _leadersApi;
    private readonly DeletionApi _deletionApi;
    private readonly Timer _matching;
    private readonly DataUpkeep _upkeep;
    private readonly Timer _tidying;
    private readonly Timer _counting;
    private readonly SentLogs? _sentLogs;
    private readonly DeveloperApi? _developerApi;

    /// <summary>Ends when the players' data have been checked and everything can answer.</summary>
    private readonly TaskCompletionSource _ready = new(TaskCreationOptions.RunContinuationsAsynchronously);

    /// <exception cref="DataInUseException">Another server is using the data file.</exception>
    /// <exception cref="PortTakenException"/>
    public EmbeddedServer(ServerOptions options)
    {
        _lock = options.DataFile == null ? null : new DataLock(options.DataFile);

        // Opening the web server takes as long as checking the data, so do both at the same time.
        var opening = Task.Run(() => new WebDoor(options.Address, AnswerWhenReady, options.WebPort));
        try
        {
            DataFile.ReplaceIfDamaged(options.DataFile);
            _content = new ContentFiles(options.ContentFolder);
            _content.ReadVersion();
            var storage = ServerContent.Load(options.ContentFolder);
            var guests = new RoomGuests(options.Clock, isOpen: options.IsDev);
            _matchmaker = new Matchmaker(storage, guests, options.Clock, options.SearchTime, options.LoneSearchTime);
            var accounts = new AccountStore(options.DataFile);
            accounts.Repair();
            var leaders = new Leaderboard(accounts, storage, new Rivals(storage, ServerContent.LoadBotNames(options.ContentFolder)));
            _game = new GameServer(
                accounts,
                AllCommands.Create(storage, _matchmaker, options.IsDev, uid => leaders.Describe(uid, options.Clock.GetUtcNow().UtcDateTime)),
                new PlayerRules(storage, leaders, options.HasTutorial),
                options.Clock)
            {
                IsContentOutdated = _content.IsOutdated,
            };
            _upkeep = new DataUpkeep(_game, options.DataFile, TimeSpan.FromSeconds(storage.Settings.AccountDeletionTime), options.Clock);
            _deletionApi = new DeletionApi(_game, options.Clock);
            _matchmaker.Open(_game);
            _matching = new Timer(_ => _matchmaker.MatchAll(), null, MatchingEvery, MatchingEvery);
            _rooms = new RoomServer(
                options.Address, guests, RoomProtocol.GetTimeout(storage.GameSettings.DisconnectTimeout), options.Clock, options.RoomPort,
                options.RoomNetwork);
            _accountsApi = new AccountsApi(_game, accounts, options.Clock);
            _socketDoor = new SocketDoor(_game, options.Address, options.SocketPort);
            _api = new JsonApi(_game, _content, _rooms, guests, options.Clock, _socketDoor.Port)
            {
                Options = options, FindLinks = _accountsApi.GetLinks,
            };
            _leadersApi = new LeadersApi(_game, leaders, options.Clock, _api.GetLanguage);
            _sentLogs = options.IsDev ? new SentLogs(options.DataFile) : null;
            _developerApi = options.IsDev ? new DeveloperApi(_game, new PlayerRules(storage, hasTutorial: options.HasTutorial), storage, options.Clock) : null;
            _pollingDoor = new PollingDoor(_game, options.Clock);
            _webDoor = opening.GetAwaiter().GetResult();
            _tidying = new Timer(_ => Tidy(leaders), null, TidyEvery, TidyEvery);
            var headcount = new Headcount(_game);
            _counting = new Timer(_ => headcount.Take(_rooms.FindRooms()), null, CountEvery, CountEvery);
            _lock?.Tell(AuthUrl);
            _ready.SetResult();
        }
        catch
        {
            _matching?.Dispose();
            _upkeep?.Dispose();
            _tidying?.Dispose();
            _counting?.Dispose();
            Close(opening);
            _socketDoor?.Dispose();
            _rooms?.Dispose();
            _game?.Dispose();
            _lock?.Dispose();
            throw;
        }

        Log.Info($"#server# Ready at {WebAddress}");
    }

    public string WebAddress => _webDoor.Address;

    public int SocketPort => _socketDoor.Port;

    /// <summary>UDP port of the rooms' server.</summary>
    public int RoomPort => _rooms.Port;

    /// <summary>Address at which games log in.</summary>
    public string AuthUrl => $"{WebAddress}/api/client.php";

    /// <summary>
    /// Returns the number of messages that were sent to the player's game since its login. For programs that run client
    /// and server in one process and wait until all messages have arrived.
    /// </summary>
    public int CountSent(long uid) => _game.CountSent(uid);

    /// <summary>
    /// Runs the matchmaking once, without waiting for the timer. For programs whose clock runs faster than real time.
    /// </summary>
    public void MatchPlayers() => _matchmaker.MatchAll();

    public void Dispose()
    {
        _lock?.Withdraw();
        _matching.Dispose();
        _upkeep.Dispose();
        _tidying.Dispose();
        _counting.Dispose();
        _webDoor.Dispose();
        _socketDoor.Dispose();
        _rooms.Dispose();
        _game.Dispose();
        _lock?.Dispose();
    }

    /// <summary>
    /// Ends the player's connections to the rooms' server as if their game had been silent for too long.
    /// </summary>
    internal void MissInRooms(long uid) => _rooms.Miss(uid);

    private static void Close(Task<WebDoor> opening)
    {
        try
        {
            opening.GetAwaiter().GetResult().Dispose();
        }
        catch (Exception)
        {
            // The web server couldn't be opened, so there is nothing to close. The constructor reports the error.
        }
    }

    private void Tidy(Leaderboard leaders)
    {
        _pollingDoor.DropSilent();
        _game.PutAbsentAway(leaders.Remember);
    }

    private async Task<WebAnswer> AnswerWhenReady(WebRequest request)
    {
        await _ready.Task.WaitAsync(request.Gone);
        return await Answer(request);
    }

    private async Task<WebAnswer> Answer(WebRequest request)
    {
        // Ignore extra slashes at the start. They appear if a path is added to an address that already ends with a
        // slash.
        var path = request.Path.TrimStart('/');
        var (first, rest) = path.IndexOf('/') is var slash and >= 0 ? (path[..slash], path[(slash + 1)..]) : (path, "");
        switch (first)
        {
            case "api" when rest == "client.php":
                var action = request.Query["action"] ?? "";
                return _developerApi?.Answer(action, request.Query) ?? _leadersApi.Answer(action, request.Query)
                    ?? _deletionApi.Answer(action, request.Query) ?? _accountsApi.Answer(action, request.Body) ?? _api.Answer(action, request);
            case "c":
                return await _content.Get(rest);
            case "logs" when _sentLogs != null:
                return await _sentLogs.Answer(request.Method, rest, request.Body, request.Address);
            case "meet":
                return MeetingPage.Answer(rest);
            case "next":
                return NextGamePage.Answer();
            case "store":
                return GamePage.Answer();
            case "lp" or ['l', 'p', ':', ..]:
                var frame = await _pollingDoor.Answer(rest, request.Body, request.Gone);
                return frame == null ? WebAnswer.Forbidden : WebAnswer.Bytes(frame);
            default:
                return WebAnswer.NotFound;
        }
    }
}
