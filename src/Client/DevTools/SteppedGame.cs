using Kesh.Client.App.Startup;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Tree;
using Kesh.Net.Connection;
using Kesh.Runtime;
using System.Diagnostics;

namespace Kesh.Client.DevTools;

/// <summary>
/// The whole game without a window, as fast as the computer can. Time is simulated, and stands still while an answer of the
/// server is under way.
/// </summary>
public sealed class SteppedGame : IDisposable
{
    /// <summary>Real seconds: what takes longer never ends.</summary>
    private const double Patience = 60.0;

    private readonly SimulatedClock _clock;
    private readonly float _frameSeconds;
    private readonly AppContext _app;
    private readonly EsrvManager _server;

    /// <param name="options">Where the game finds its files and its server.</param>
    /// <param name="clock">Shared with the server.</param>
    /// <param name="stage">Shows the game; it and its loop end with it.</param>
    /// <param name="frameSeconds">How long a frame is.</param>
    public SteppedGame(GameOptions options, SimulatedClock clock, Stage stage, float frameSeconds)
    {
        (_clock, Stage, _frameSeconds) = (clock, stage, frameSeconds);
        Project = new ProjectInstaller(stage, options with { Clock = clock });
        Tweaks.Instance.SkipPopupsOnStart = true;
        (_app, _server) = (Project.AppContext, Get<EsrvManager>());
        Project.Start();
        Until(() => IsHome, "home");
    }

    public Stage Stage { get; }

    public ProjectInstaller Project { get; }

    /// <summary>Whatever may have opened above.</summary>
    public bool IsHome => _app.AppPhase.Value == AppPhase.Base && ScreenType.Home.IsOpened();

    private FrameLoop Loop => Stage.Loop;

    public T Get<T>()
        where T : notnull => Project.Level.Get<T>();

    public void Until(Func<bool> condition, string what)
    {
        var wait = Stopwatch.StartNew();
        while (!condition())
        {
            if (wait.Elapsed.TotalSeconds > Patience)
            {
                throw new TimeoutException($"Waited in vain for {what}. On top: {_app.TopScreen.Value}");
            }

            Step();
        }
    }

    public void Step()
    {
        var isBusy = _app.AppPhase.Value == AppPhase.Loading || _server.IsWaiting;
        _clock.Advance(isBusy ? 0f : _frameSeconds);
        Loop.Step(isBusy ? 0f : _frameSeconds);
        if (isBusy)
        {
            Thread.Yield();
        }
    }

    public void Step(float seconds)
    {
        for (var end = Loop.Clock.RealTime + seconds; Loop.Clock.RealTime < end;)
        {
            Step();
        }
    }

    public void Dispose()
    {
        Tweaks.Instance.SkipPopupsOnStart = false;
        Project.Dispose();
        Stage.Dispose();
        Loop.Dispose();
    }
}
