using System.Diagnostics;
using Kesh.Client.App.Downloads;
using Kesh.Client.App.Startup;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Rooms;
using Kesh.Engine.Tree;
using Kesh.Net.Connection;
using Kesh.Net.Http;
using Kesh.Net.Rooms;

namespace Kesh.Client.App.Unwatched;

/// <summary>
/// The whole game without a window, one frame after the other. Its time stands still while an answer is due, however long
/// that takes: a busy machine changes nothing in what happens.
/// </summary>
public sealed class SteppedGame : IDisposable
{
    /// <summary>Seconds of the game's time after which it must have got where somebody waits for it.</summary>
    private const double Patience = 1800.0;

    /// <summary>Real seconds after which an answer will never come: all connections have given up long before.</summary>
    private const double LongestAnswer = 180.0;

    private readonly Func<double> _pass;
    private readonly AppContext _app;
    private readonly EsrvManager _server;
    private readonly Request _requests;
    private readonly StorageDataManager _content;
    private SpinWait _wait;
    private long _answerDue;

    /// <param name="options">Where the game finds its files and its server.</param>
    /// <param name="clock">Shared with the server.</param>
    /// <param name="stage">Shows the game; it and its loop end with it.</param>
    /// <param name="frameSeconds">How long a frame is.</param>
    public SteppedGame(GameOptions options, SimulatedClock clock, Stage stage, double frameSeconds)
        : this(options with { Clock = clock }, stage, () =>
        {
            clock.Advance(frameSeconds);
            return frameSeconds;
        })
    {
    }

    /// <param name="options">With a clock that others may set.</param>
    /// <param name="stage">Shows the game; it and its loop end with it.</param>
    /// <param name="pass">Lets the clock go on by a frame, and tells the seconds.</param>
    public SteppedGame(GameOptions options, Stage stage, Func<double> pass)
    {
        (Stage, _pass) = (stage, pass);
        stage.Audio.IsUnheard = true;

        // A busy machine is no lost server.
        Project = new ProjectInstaller(stage, options with
        {
            LeastPatience = TimeSpan.FromMinutes(2),
            WatchRooms = rooms => options.WatchRooms(Room = new WatchedRoomClient(rooms)),
        });
        (_app, _server, _requests, _content) = (Project.AppContext, Get<EsrvManager>(), Get<Request>(), Get<StorageDataManager>());
        Project.Start();
    }

    public Stage Stage { get; }

    public ProjectInstaller Project { get; }

    public WatchedRoomClient Room { get; private set; } = null!;

    /// <summary>Whatever may have opened above.</summary>
    public bool IsHome => _app.AppPhase.Value == AppPhase.Base && ScreenType.Home.IsOpened();

    /// <summary>Messages that the game server has sent over this connection, if it can be asked: more than answers.</summary>
    public Func<int> CountTold { get; init; } = static () => 0;

    /// <summary>The game has asked one of its servers or the disk for something, or hasn't heard all yet.</summary>
    public bool IsAnswerDue =>
        _server.IsAnswerDue || _requests.IsUnderWay || _content.IsLoading || Room.IsAnswerDue || (_server.IsConnected && CountTold() > _server.Heard);

    /// <summary>
    /// The server is known to be gone. The room client goes on trying to reach it by the clock on the wall, for which the game's time
    /// waits: so it is quicker about it.
    /// </summary>
    public bool IsServerGone
    {
        set => Get<NetworkRoomClient>().PauseBetweenAttempts = TimeSpan.FromSeconds(value ? 0.02 : 0.5);
    }

    public T Get<T>()
        where T : notnull => Project.Level.Get<T>();

    /// <summary>With nothing in the way that greets a player at home.</summary>
    public void ComeHome()
    {
        Tweaks.Instance.SkipPopupsOnStart = true;
        Until(() => IsHome, "home");
    }

    /// <param name="condition">Asked after every frame.</param>
    /// <param name="what">For the message when it never comes true.</param>
    public void Until(Func<bool> condition, string what)
    {
        for (var end = Stage.Loop.Clock.RealTime + Patience; !condition();)
        {
            if (Stage.Loop.Clock.RealTime > end)
            {
                throw new TimeoutException($"Waited in vain for {what}. On top: {_app.TopScreen.Value}");
            }

            Step();
        }
    }

    /// <summary>One frame. Whether time went on in it.</summary>
    public bool Step()
    {
        if (IsAnswerDue)
        {
            Stage.Loop.Step(0);
            WaitForAnswer();
            return false;
        }

        _answerDue = 0;
        _wait.Reset();
        Stage.Loop.Step(_pass());
        return true;
    }

    /// <summary>Frames in which time stands still don't count.</summary>
    public void Step(double seconds)
    {
        for (var end = Stage.Loop.Clock.RealTime + seconds; Stage.Loop.Clock.RealTime < end;)
        {
            Step();
        }
    }

    public void Dispose()
    {
        Tweaks.Instance.SkipPopupsOnStart = false;
        Project.Dispose();
        Stage.Dispose();
        Stage.Loop.Dispose();
    }

    /// <summary>A frame of a very busy machine takes long: the answer may have come in it.</summary>
    private void WaitForAnswer()
    {
        var now = Stopwatch.GetTimestamp();
        if (_answerDue == 0)
        {
            _answerDue = now;
        }
        else if (Stopwatch.GetElapsedTime(_answerDue, now).TotalSeconds > LongestAnswer && IsAnswerDue)
        {
            throw new TimeoutException(
                $"No answer came (game server: {_server.IsAnswerDue}, {_server.Heard} of {CountTold()} messages; web: {_requests.IsUnderWay}; room: {Room.IsAnswerDue})");
        }

        _wait.SpinOnce();
    }
}
