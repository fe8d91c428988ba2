using System.Diagnostics;
using System.Drawing;
using System.Runtime.ExceptionServices;
using Kesh.Engine.Art;
using Kesh.Engine.Drawing;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Desktop;

/// <summary>
/// Fills the stage and runs its first frames on another thread while the window opens. The time stands still in these
/// frames, so that the player misses nothing.
/// </summary>
internal sealed class EarlyFrames : IDisposable
{
    /// <summary>
    /// Minimum number of frames that run before the window shows anything. They start the login, so that the server
    /// answers while the graphics card gets its first pictures.
    /// </summary>
    private const int LeastFrames = 4;

    /// <summary>
    /// Maximum time for which an open window stays empty because its contents are nearly ready.
    /// </summary>
    private static readonly TimeSpan Patience = TimeSpan.FromMilliseconds(500);

    /// <summary>Time between two frames, in milliseconds.</summary>
    private const int Pause = 1;

    private readonly FrameLoop _loop;
    private readonly Action<Stage> _prepare;
    private readonly Func<Stage, Task> _start;
    private readonly Task _ready;
    private readonly TaskCompletionSource<(Size Size, float Scale)> _window = new();
    private readonly TaskCompletionSource<int> _largestTexture = new();
    private readonly ManualResetEventSlim _ending = new();
    private readonly Thread _thread;
    private Stage? _stage;
    private volatile ArtLoader? _art;
    private ExceptionDispatchInfo? _error;

    /// <param name="loop">The loop of the calling thread. It moves to the other thread until <see cref="End"/>.</param>
    /// <param name="prepare">Called first, when the size of the window may still be unknown.</param>
    /// <param name="start">
    /// Fills the stage. The option --seconds counts from the moment when the returned task has finished.
    /// </param>
    /// <param name="ready">Ends when there is something to see, or when the game has to end.</param>
    public EarlyFrames(FrameLoop loop, Action<Stage> prepare, Func<Stage, Task> start, Task ready)
    {
        (_loop, _prepare, _start, _ready) = (loop, prepare, start, ready);
        _thread = new Thread(Run) { Name = "Early frames", IsBackground = true };
        loop.Leave();
        _thread.Start();
    }

    /// <summary>The stage. Use it only after <see cref="End"/>.</summary>
    public Stage Stage => _stage!;

    /// <summary>Loads the pictures of the stage. Use it only after <see cref="End"/>.</summary>
    public ArtLoader Art => _art!;

    /// <summary>Whether there is something to see, or the game has to end.</summary>
    public bool AreReady => _ready.IsCompleted;

    /// <summary>Task that fills the stage.</summary>
    public Task Filling { get; private set; } = Task.CompletedTask;

    /// <summary>Tells the stage how large its window will be. The first frame waits for this.</summary>
    /// <param name="scale">Scale of the screen on which the window opens.</param>
    public void SetWindow(Size size, float scale) => _window.TrySetResult((size, scale));

    /// <summary>
    /// Tells the stage the maximum height of a texture, in pixels. If its pictures have to be large, the first frame
    /// waits for this, too.
    /// </summary>
    public void SetLargestTexture(int height) => _largestTexture.TrySetResult(height);

    /// <summary>
    /// Lets the other thread continue for a moment if the player would only see the loading screen, and waits for the
    /// end of its current frame. From then on, the calling thread runs the loop. Throws if the stage couldn't be
    /// filled.
    /// </summary>
    /// <param name="prepare">Called with the first texture page while the other thread is still writing to it.</param>
    public void End(Action<TexturePage> prepare)
    {
        for (var start = Stopwatch.GetTimestamp(); Stopwatch.GetElapsedTime(start) < Patience && !_ready.Wait(Pause);)
        {
            if (_art is { } art)
            {
                prepare(art.Letters.Page);
            }
        }

        Stop();
        _error?.Throw();
    }

    public void Dispose()
    {
        Stop();
        _stage?.Dispose();
        _art?.Dispose();
    }

    private void Stop()
    {
        if (!_ending.IsSet)
        {
            _ending.Set();
            _window.TrySetCanceled();
            _largestTexture.TrySetCanceled();
            _thread.Join();
            _loop.Enter();
        }
    }

    private void Run()
    {
        _loop.Enter();
        try
        {
            _stage = new Stage(_loop, 1f, 1f) { Clipboard = new SystemClipboard(), SystemLanguage = SystemLanguage.Find() };
            _stage.Audio.CacheFolder = DataFolders.Sounds;
            _prepare(_stage);
            var (size, scale) = _window.Task.GetAwaiter().GetResult();
            _stage.PixelsPerPoint = scale;
            _stage.Size = new System.Numerics.Vector2(size.Width, size.Height);
            _art = new ArtLoader(_stage.Art, _loop.Main, DataFolders.Art, Canvas.ArtScaleIn(_stage), () => _largestTexture.Task.GetAwaiter().GetResult());
            _art.Changed += _stage.MarkChanged;
            _stage.Typesetter = new Typesetter(FontLibrary.Packaged, _art.Letters, Typesetter.IconsOf(_stage.Art));
            var last = Stopwatch.GetTimestamp();
            Filling = _start(_stage);
            Startup.Mark("game");
            for (var i = 0; i < LeastFrames || !_ending.Wait(Pause); i++)
            {
                var now = Stopwatch.GetTimestamp();
                _loop.StepUnseen(Stopwatch.GetElapsedTime(last, now).TotalSeconds);
                last = now;
            }
        }
        catch (Exception error)
        {
            _error = ExceptionDispatchInfo.Capture(error);
        }

        _loop.Leave();
    }
}
