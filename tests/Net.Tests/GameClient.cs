/*
 * Connects the parts of the game's network code as the game does, but without screens or a running
 * main loop. Commands reach EsrvManager through the events of Streams, and the manager works in
 * the Update phase of the frame loop. Nothing moves unless a frame runs, so LogIn, Download,
 * Connect and Ask all start something and then call Until, which runs frames until a condition
 * holds. The usual order is LogIn for a Session, Connect with it, and then Ask.
 */
using System.Diagnostics;
using System.Text.Json.Nodes;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Net.Commands;
using Kesh.Net.Connection;
using Kesh.Net.Http;
using Kesh.Net.Login;
using Kesh.Runtime;

namespace Kesh.Net;

/// <summary>Connects to a server as the game does. The test runs the frames one by one.</summary>
public sealed class GameClient : IDisposable, IWaitingScreen
{
    /// <summary>Maximum number of steps in one wait. Each takes at least two milliseconds.</summary>
    private const int MaxSteps = 30_000;

    /// <summary>
    /// Maximum time by which a step advances the game's clock, in seconds. If the machine pauses for longer, the rest
    /// doesn't count, because no reply could have arrived.
    /// </summary>
    private const double LongestStep = 0.1;

    private readonly List<IDisposable> _subscriptions = [];
    private readonly HttpClient _http = Request.CreateClient();

    /// <summary>
    /// A test that passes the settings of another client gets a game that was started again on the
    /// same disk. Without them, the client starts with nothing saved.
    /// </summary>
    public GameClient(PersistentSettings? settings = null)
    {
        Settings = settings ?? new PersistentSettings();
        // Saved commands are rebuilt from their JSON by the factory under their name. A command
        // class without an entry here can't be loaded after a restart.
        Cache = new CommandsCache(Settings, new Dictionary<string, Func<JsonObject, CommandBase>>
        {
            [CachedTestCommand.Identity] = json => new CachedTestCommand((string)json["text"]!),
        });
        Manager = new EsrvManager(
            () => new EsrvConnection(Loop.Main, Settings), Cache, this, static () => Identity, new ServerTime(TimeProvider.System), Loop);
        _subscriptions.AddRange([
            Log.AddSink((_, _) => { }),
            Loop.Every(FramePhase.Update, Manager.Tick),
            Streams.Subscribe<CommandBase>(SyncEvent.SendEsrvCommand, Manager.SendEsrvCommand),
            Streams.Subscribe<CommandBase>(SyncEvent.SendWithoutCacheEsrvCommand, Manager.SendWithoutCacheEsrvCommand),
            Streams.Subscribe<Amf>(SyncEvent.ProcessAmfData, Manager.ProcessDataFromAmf),
            Streams.Subscribe<Amf>(SyncEvent.UpdateUserInfo, UserInfo.Add),
            Streams.Subscribe(UiEvent.NetworkError, () => NetworkErrors++),
        ]);
    }

    /// <summary>
    /// The device id must stay the same as in the body that LogIn sends, since both describe one
    /// device.
    /// </summary>
    public static ClientIdentity Identity { get; } = new("device-1", "", "1.0.7", "android") { Animations = "a1" };

    public FrameLoop Loop { get; } = new();

    public PersistentSettings Settings { get; }

    public CommandsCache Cache { get; }

    public EsrvManager Manager { get; }

    /// <summary>
    /// Each update is added at the end, so the newest state is the last entry.
    /// </summary>
    public List<Amf> UserInfo { get; } = [];

    public int NetworkErrors { get; private set; }

    public bool IsWaitingScreenOpen { get; private set; }

    void IWaitingScreen.Open() => IsWaitingScreenOpen = true;

    void IWaitingScreen.Close() => IsWaitingScreenOpen = false;

    public Session LogIn(string authUrl)
    {
        const string Body = """{"auth": {"mob": {"device_id": "device-1"}}, "lang": "en"}""";
        // The request needs frames to finish. Reading Result without the wait below would block
        // the only thread that runs them.
        var answer = new Request(_http).SendRequest($"{authUrl}?format=json&action=Auth:auth", Body, TimeSpan.FromMinutes(2));
        Until(() => answer.IsCompleted);
        return Session.FromJson(answer.Result);
    }

    public byte[] Download(string url)
    {
        var file = new Request(_http) { LeastPatience = TimeSpan.FromMinutes(2) }.DownloadFile(url);
        Until(() => file.IsCompleted);
        return file.Result;
    }

    /// <summary>Connects and logs in as the loader does. Returns the reply to the login or the error.</summary>
    public (Amf? Reply, string? Error) Connect(Session session, Action? onLogin = null)
    {
        Amf? reply = null;
        string? error = null;
        Manager.Connect(session, LogIn, e => error = e.Message);
        // Ends at the first answer of either kind: a reply, a refusal or a failed connection.
        Until(() => reply != null || error != null);
        return (reply, error);

        // The command is created when the connection is ready, not when Connect is called, so the
        // cache is asked about waiting commands at that moment.
        void LogIn() => Manager.SendCommand(new AuthCommand(session, Identity, Cache.HasCachedCommand())
        {
            OnSuccess = r =>
            {
                reply = r;
                // Runs inside the reply's handler, before Connect returns, so a test can start
                // sending in the same frame as the loader would.
                onLogin?.Invoke();
            },
            OnError = e => error = e,
            OnTransportError = e => error = e,
        });
    }

    /// <summary>Sends a command and waits for its reply; an error fails the test.</summary>
    public Amf Ask(CommandBase command)
    {
        Amf? reply = null;
        string? error = null;
        // Replaces handlers that the caller has set. Transport errors are not watched, so a
        // command that is sent again after a lost connection can still succeed.
        command.OnSuccess = r => reply = r;
        command.OnError = e => error = e;
        command.Send();
        Until(() => reply != null || error != null);
        return reply ?? throw new InvalidOperationException(error);
    }

    public void Until(Func<bool> condition)
    {
        var last = Stopwatch.GetTimestamp();
        // The condition is checked first, so no frame runs if it already holds.
        for (var step = 0; !condition(); step++)
        {
            Assert.True(step < MaxSteps, "It took too long.");
            Thread.Sleep(2);
            var now = Stopwatch.GetTimestamp();
            // A normal step of 2 milliseconds advances the game by 0.002 seconds; after a pause of
            // 3 seconds, it advances by only 0.1.
            Loop.Step(Math.Min(LongestStep, Stopwatch.GetElapsedTime(last, now).TotalSeconds));
            last = now;
        }
    }

    /// <summary>
    /// Must bear a second call, because a test may dispose its client before the test class does.
    /// The settings are left alone, so another client can continue with them.
    /// </summary>
    public void Dispose()
    {
        Manager.Disconnect();
        _subscriptions.ForEach(s => s.Dispose());
        Loop.Dispose();
        _http.Dispose();
    }
}
