using Kesh.Client.Foundation;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Changes;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Snapshot;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Net.Commands;
using Kesh.Net.Connection;
using Kesh.Net.Frames;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Commands;
using Kesh.Server.Commands.Fights;
using Kesh.Server.Game;
using Kesh.Server.Rooms;
using Kesh.Testing;
using R3;

namespace Kesh.Client.Tests.User;

/// <summary>
/// Connects the code that keeps a player's data in the game with the real server, without a network. Uses the game's
/// own content.
/// </summary>
public sealed class OnlinePlayer : IDisposable
{
    private static readonly Storage Content = LoadContent();

    private readonly CompositeDisposable _subscriptions = [];
    private readonly string _file = Path.GetTempFileName();
    private readonly PersistentSettings _settings = new();
    private readonly SteppedClock _clock = new() { Now = new(2027, 1, 6, 12, 0, 0, TimeSpan.Zero) };
    private readonly EsrvUserInfoController _snapshots;
    private AccountStore? _accounts;
    private GameServer? _server;
    private Link? _link;
    private UserInfoController? _changes;
    private readonly Queue<CommandBase> _queue = [];
    private int _number;
    private bool _isBusy;

    public OnlinePlayer()
    {
        Time = new ServerTime(_clock);
        User = new UserInfo(Time, _settings);
        _snapshots = new EsrvUserInfoController(User, Time);
        _snapshots.Initialize();
        _subscriptions.Add(Streams.Subscribe<CommandBase>(SyncEvent.SendEsrvCommand, Send));
        User.Initialize();
        var app = new AppContext { AppPhase = { Value = AppPhase.Base } };
        Rewards = new RewardShower(app, User, new ScreenQueueController(app, null!));
        Start();
    }

    public UserInfo User { get; }

    public ServerTime Time { get; }

    /// <summary>Only queues rewards, because there is no home screen that could show them.</summary>
    public RewardShower Rewards { get; }

    public Storage Storage => Content;

    public CapturedLog Log { get; } = new();

    /// <summary>Errors with which the server has refused commands.</summary>
    public List<string> Errors { get; } = [];

    public List<string> Sent { get; } = [];

    public Server.Accounts.Player Account => new(State, Content);

    /// <summary>The player's data on the server.</summary>
    public Amf State => _accounts!.Find(User.Id.Value)!.State;

    /// <summary>Restarts the game and the server. Afterwards, the player has what the server has stored.</summary>
    public void Restart()
    {
        Stop();
        User.Clear();
        Start();
    }

    public void Pass(TimeSpan time)
    {
        _clock.Now += time;
        _snapshots.Tick();
    }

    public void Tick() => _snapshots.Tick();

    /// <summary>
    /// Sends a ping. With its answer, the server sends everything that has changed because time has passed.
    /// </summary>
    public void Refresh() => new FastPingCommand().Send();

    /// <summary>Changes the account directly on the server, and then sends the new data to the game.</summary>
    public void Arrange(Action<Server.Accounts.Player> change)
    {
        change(Account);
        Streams.Raise(SyncEvent.UpdateUserInfo, Amf.Decode(State.Encode()));
    }

    public void Dispose()
    {
        Stop();
        _snapshots.Dispose();
        _subscriptions.Dispose();
        Log.Dispose();
        File.Delete(_file);
    }

    /// <summary>Loads the game's content, in which the first letter always gives money.</summary>
    private static Storage LoadContent()
    {
        var content = ServerContent.Load(Path.Combine(System.AppContext.BaseDirectory, "content"));
        content.Mailings[(int)Letters.Welcome].BonusLog =
            [new(content, new Amf { ["choice"] = "money", ["money"] = 200, ["moneyType"] = (int)MoneyId.Gold })];
        return content;
    }

    private void Start()
    {
        _accounts = new AccountStore(_file);
        _server = new GameServer(
            _accounts,
            AllCommands.Create(Content, new Matchmaker(Content, new RoomGuests(_clock), _clock, TimeSpan.Zero)),
            new PlayerRules(Content), _clock);
        _link = new Link();
        User.SetStorage(Content);
        _snapshots.SetStorage(Content);
        var (uid, key) = _server.Login("device");
        Exchange(new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{uid}", ["key"] = key }, null);
        _changes = new UserInfoController(User, new TutorialManager(new DB(), User), Content.GameSettings, Content, Time);
    }

    private void Stop()
    {
        _changes?.Dispose();
        _server?.Dispose();
        _accounts?.Dispose();
    }

    /// <summary>
    /// Sends a command to the server. If the game sends another command while it handles an answer, that command waits
    /// for its turn.
    /// </summary>
    private void Send(CommandBase command)
    {
        command.UniqId = ++_number;
        Sent.Add(command.CommandEvent);
        _queue.Enqueue(command);
        if (_isBusy)
        {
            return;
        }

        _isBusy = true;
        try
        {
            while (_queue.TryDequeue(out var next))
            {
                Exchange(next.ToAmf(), next);
            }
        }
        finally
        {
            _isBusy = false;
        }
    }

    private void Exchange(Amf request, CommandBase? command)
    {
        Assert.True(_server!.Receive(_link!, Amf.Decode(request.Encode())));
        var messages = _link!.Messages.ToList();
        _link.Messages.Clear();
        foreach (var message in messages)
        {
            foreach (var pushed in message.ContainsKey("ev") ? message["ev"].ToList() : [])
            {
                PushedEvents.RouteEsrvCommand(pushed["ec"], pushed["data"]);
            }

            if (command == null || message.GetString("sq") != command.Sq)
            {
                continue;
            }

            if (message.GetString("err") is { Length: > 0 } error)
            {
                Errors.Add(error);
                command.OnError(error);
            }
            else
            {
                command.OnSuccess?.Invoke(message);
            }
        }
    }

    private sealed class Link : ClientLink
    {
        private readonly MessageReader _reader;

        public Link() => _reader = new MessageReader((bytes, length) =>
        {
            var message = new Amf();
            message.Decode(bytes, length);
            Messages.Add(message);
        });

        public List<Amf> Messages { get; } = [];

        public override void SendFrame(byte[] frame) => _reader.ContinueRead(frame);

        public override void Close()
        {
        }
    }
}
