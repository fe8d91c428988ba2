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
/// Runs the whole game without a window, frame by frame. Its time stands still while the game waits for an answer, so
/// that the speed of the machine doesn't change what happens.
/// </summary>
public sealed class SteppedGame : IDisposable
{
    /// <summary>Maximum game time that <see cref="Until"/> waits, in seconds.</summary>
    private const double Patience = 1800.0;

    /// <summary>
    /// Maximum real time to wait for an answer, in seconds. It is longer than the time-out of the game's requests.
    /// </summary>
    private const double LongestAnswer = 180.0;

    private readonly Func<double> _pass;
    private readonly AppContext _app;
    private readonly EsrvManager _server;
    private readonly Request _requests;
    private readonly StorageDataManager _content;
    private SpinWait _wait;
    private long _answerDue;
    private int _waited;
    private int _heard;

    /// <param name="options">Settings of the game, such as its folders and the address of its server.</param>
    /// <param name="clock">The clock, which the server uses too.</param>
    /// <param name="stage">The stage that shows the game. It is disposed with the game, and so is its loop.</param>
    /// <param name="frameSeconds">Length of a frame, in seconds.</param>
    public SteppedGame(GameOptions options, SimulatedClock clock, Stage stage, double frameSeconds)
        : this(options with { Clock = clock }, stage, () =>
        {
            clock.Advance(frameSeconds);
            return frameSeconds;
        })
    {
    }

    /// <param name="options">Settings of the game, including its clock.</param>
    /// <param name="stage">The stage that shows the game. It is disposed with the game, and so is its loop.</param>
    /// <param name="pass">
    /// Returns the length of the next frame, in seconds. Before it returns, the clock must have advanced by this
    /// length.
    /// </param>
    public SteppedGame(GameOptions options, Stage stage, Func<double> pass)
    {
        (Stage, _pass) = (stage, pass);
        stage.Audio.IsUnheard = true;

        // A long time-out, because on a busy machine a late answer doesn't mean that the server is gone.
        Project = new ProjectInstaller(stage, options with
        {
            LeastPatience = TimeSpan.FromMinutes(2),
            WatchRooms = rooms => Room = new WatchedRoomClient(rooms, options.RoomNetwork),
        });
        (_app, _server, _requests, _content) = (Project.AppContext, Get<EsrvManager>(), Get<Request>(), Get<StorageDataManager>());
        Project.Start();
    }

    public Stage Stage { get; }

    public ProjectInstaller Project { get; }

    public WatchedRoomClient Room { get; private set; } = null!;

    /// <summary>Whether the player is on the home screen. Popups may be open above it.</summary>
    public bool IsHome => _app.AppPhase.Value == AppPhase.Base && ScreenType.Home.IsOpened();

    /// <summary>
    /// Returns the number of messages that the server has sent over the game's current connection. The game's time
    /// waits until all of them have arrived. Without this function, it waits only for answers.
    /// </summary>
    public Func<int> CountTold { get; init; } = static () => 0;

    /// <summary>Whether the game is still waiting for a server or for the disk.</summary>
    public bool IsAnswerDue =>
        _server.IsAnswerDue || _requests.IsUnderWay || _content.IsLoading || Room.IsAnswerDue || (_server.IsConnected && CountTold() > _server.Heard);

    /// <summary>
    /// Number of frames in which the game's time still passes while it waits for an answer. Afterwards it stands still.
    /// More than 0 shows the game as a player with a fast connection sees it.
    /// </summary>
    public int FramesPerAnswer { get; set; }

    /// <summary>Whether pictures are still being loaded. The game's time waits for them as for an answer.</summary>
    public Func<bool> IsLoading { get; set; } = static () => false;

    /// <summary>
    /// Whether the server is known to be gone. If so, the room client makes shorter pauses between its attempts to
    /// connect, because the game's time stands still during these pauses.
    /// </summary>
    public bool IsServerGone
    {
        set => Get<NetworkRoomClient>().PauseBetweenAttempts = TimeSpan.FromSeconds(value ? 0.02 : 0.5);
    }

    public T Get<T>()
        where T : notnull => Project.Level.Get<T>();

    /// <summary>
    /// Runs the game until the home screen is open. From the moment of the call, the daily bonus and similar popups no
    /// longer open when the player comes home.
    /// </summary>
    public void ComeHome()
    {
        Tweaks.Instance.SkipPopupsOnStart = true;
        Until(() => IsHome, "home");
    }

    /// <param name="condition">Checked before each frame.</param>
    /// <param name="what">Name of the condition, for the error message if it never becomes true.</param>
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

    /// <summary>Runs one frame. Returns whether the game's time moved on.</summary>
    public bool Step()
    {
        var isWaiting = IsAnswerDue || IsLoading();
        _waited = isWaiting && _heard == _server.Heard ? _waited + 1 : 0;
        _heard = _server.Heard;
        if (isWaiting && _waited >= FramesPerAnswer)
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

    /// <summary>Runs the game for some game time. Frames in which time stands still don't count.</summary>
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

    /// <summary>Waits a little for an answer. Throws if it is overdue and still hasn't arrived.</summary>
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
                $"No answer came (game server: {_server.IsAnswerDue}, {_server.Heard} of {CountTold()} messages; "
                + $"web: {_requests.IsUnderWay}; room: {Room.IsAnswerDue})");
        }

        _wait.SpinOnce();
    }
}
