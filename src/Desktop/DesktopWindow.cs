using System.Diagnostics;
using System.Globalization;
using Kesh.Desktop.Audio;
using Kesh.Desktop.Notices;
using Kesh.Engine.Audio;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Kesh.Desktop;

/// <summary>
/// The window that shows a stage. It runs the frame loop about 60 times a second, passes on the player's input and
/// draws the result. While it is minimised, it draws nothing, lets the screen sleep and runs fewer frames.
/// </summary>
internal sealed class DesktopWindow : Game
{
    public const string Name = "Kesh";

    /// <summary>Size in which the window opens if nothing else determines it, in points.</summary>
    private static readonly System.Drawing.Size UsualSize = new(562, 1000);

    private static readonly Color Background = new(24, 22, 37);

    /// <summary>Time between two looks for the call of another game, in seconds.</summary>
    private const double CallPause = 0.1;

    /// <summary>
    /// Time between two frames while the window is minimised and nothing depends on more of them, in milliseconds.
    /// </summary>
    private const int RestingPause = 100;

    /// <summary>
    /// How long the window's size must stay unchanged before the pictures are adapted to it, in seconds.
    /// </summary>
    private const double QuietAfterResize = 0.3;

    private readonly Options _options;
    private readonly FrameLoop _loop;
    private readonly EarlyFrames _early;
    private readonly Stopwatch _clock = new();
    private readonly ScreenWait _wait;
    private readonly HeldFrames _held;

    /// <summary>Null if a screenshot was asked for, because it must be the same on all machines.</summary>
    private readonly Screens? _screens;

    private readonly KeptWindow? _kept;
    private readonly OneWindow? _only;
    private WindowInput? _input;
    private DrawListRenderer? _renderer;
    private double _preparedAt;
    private double _resizedAt;
    private double _lookedAt;
    private bool _hasSound;
    private bool _isShowingGame;
    private SystemNotice? _notice;
    private SystemNotices? _notices;

    /// <summary>The reason why the game ends, for the log.</summary>
    private string _end = "its window was closed";

    /// <summary>
    /// Whether the current frame still waits for pictures. If so, the window keeps showing the previous frame.
    /// </summary>
    private bool _isUnfinished;

    /// <param name="options">Options such as the window's size and when to close it.</param>
    /// <param name="loop">The loop that runs the frames.</param>
    /// <param name="placeFile">
    /// File in which the window's position and size are stored; null to open it in the middle of the screen.
    /// </param>
    /// <param name="early">Fills the stage that the window shows.</param>
    /// <param name="only">Receives calls of other games. Null if there can be several windows.</param>
    public DesktopWindow(Options options, FrameLoop loop, string? placeFile, EarlyFrames early, OneWindow? only)
    {
        _only = only;
        _options = options;
        _loop = loop;
        _early = early;
        Succeeded = options.Screenshot == null;
        if (Sdl.GetWindowSystem() == "x11")
        {
            DisplayErrors.Survive();
        }

        _screens = options.Screenshot == null ? new Screens() : null;
        _wait = new ScreenWait(this, _clock, isWanted: options.Screenshot == null);
        _held = new HeldFrames(this);
        var screens = _screens?.Find() ?? [];
        ScaledArea? main = screens.Count > 0 ? screens[0] : null;
        _kept = placeFile != null && main != null ? new KeptWindow(placeFile, screens) : null;
        var size = options.Size ?? _kept?.Size ?? (main == null ? UsualSize : WindowPlace.Fit(UsualSize, main.Value));
        _ = new GraphicsDeviceManager(this)
        {
            PreferredBackBufferWidth = size.Width,
            PreferredBackBufferHeight = size.Height,
            PreferredDepthStencilFormat = DepthFormat.None,
            GraphicsProfile = GraphicsProfile.HiDef,
            // Show the first frame at once. Afterwards, ScreenWait decides.
            SynchronizeWithVerticalRetrace = false,
        };
        // Draw the game's first frame as soon as possible. Afterwards, the frames follow each other at a fixed rate.
        IsFixedTimeStep = false;
        TargetElapsedTime = TimeSpan.FromSeconds(1.0 / 60.0);
        IsMouseVisible = true;
        InactiveSleepTime = TimeSpan.Zero;
        Window.Title = Name;
        Window.AllowUserResizing = true;
        Exiting += (_, _) => Log.Info($"#app# The game ends: {_end}");
        early.SetWindow(size, _kept?.Scale ?? main?.Scale ?? 1f);
    }

    /// <summary>Raised when the window is open but still empty, before it shows the game's first frame.</summary>
    public event Action? Opened;

    /// <summary>
    /// Whether the screenshot that the command line asked for has been saved; always true if it asked for none.
    /// </summary>
    public bool Succeeded { get; private set; }

    private Stage Stage => _early.Stage;

    /// <param name="why">The reason, for the log.</param>
    public void End(string why)
    {
        _end = why;
        Exit();
    }

    protected override void LoadContent()
    {
        Startup.Mark("window");
        var largest = Sdl.GetLargestTexture();
        if (largest is > 0 and < PageSpace.LargestPage)
        {
            throw new NoSuitableGraphicsDeviceException($"Textures can have {largest} pixels at most, and the game needs {PageSpace.LargestPage}");
        }

        _early.SetLargestTexture(largest);
        _kept?.Place(Window.Handle);
        ShowEmpty();

        // On a busy machine, the first frames can take so long that other games would lose patience.
        AnswerCall();
        _renderer = new DrawListRenderer(GraphicsDevice);
        Opened?.Invoke();
        _early.End(_renderer.Prepare);
        Startup.Mark("early frames");
        Stage.Resized += () => _resizedAt = _clock.Elapsed.TotalSeconds;
        _clock.Start();
    }

    /// <summary>
    /// Shows the window with an empty picture. Some systems give the first picture a wrong size, so this draws two.
    /// </summary>
    private void ShowEmpty()
    {
        Sdl.ShowWindow(Window.Handle);
        for (var i = 0; i < 2; i++)
        {
            GraphicsDevice.Clear(Background);
            GraphicsDevice.Present();
        }

        Startup.FrameShown(isEmpty: true);
    }

    // Run the game's frames here and not in Update, because Update may be called several times in a row.
    protected override void Draw(GameTime gameTime)
    {
        _held.IsInFrame = true;
        var now = _clock.Elapsed.TotalSeconds;
        var passed = _wait.Begin(now);
        var size = new System.Numerics.Vector2(
            GraphicsDevice.PresentationParameters.BackBufferWidth, GraphicsDevice.PresentationParameters.BackBufferHeight);

        // The early frames have already drawn the stage in the size that the window usually has.
        var scale = _screens?.GetScale(Window.Handle) ?? 1f;
        var isDrawn = !_isShowingGame && Stage.Size == size && Stage.PixelsPerPoint == scale;
        Stage.PixelsPerPoint = scale;
        Stage.Size = size;
        if (!_isShowingGame)
        {
            _isShowingGame = IsFixedTimeStep = true;
            Log.Info(string.Create(
                CultureInfo.InvariantCulture, $"#app# The window has {size.X} × {size.Y} pixels, at a scale of {Stage.PixelsPerPoint}"));

            // Set the window's position again. The first time, the window had no title bar yet. When the system added
            // one, it moved the window's content down by the height of the bar.
            _kept?.Place(Window.Handle);
        }

        if (now - _resizedAt > QuietAfterResize)
        {
            _early.Art.SetScale(Canvas.ArtScaleIn(Stage));
        }

        FollowCalls(now);
        FollowMinimizing();
        _kept?.Follow(Window.Handle, scale, now);
        if (!_held.AreRunning)
        {
            _input?.Read(IsActive);
        }

        if (!isDrawn)
        {
            _loop.Step(passed);
        }

        ShowNotice();
        _isUnfinished = !Stage.IsMinimized && _early.Art.IsLoading && Stage.DrawList.LacksPictures(Stage.Size);
        _renderer!.Keep(Stage.Dissolve);
        if (_isUnfinished)
        {
            // Don't draw what the window won't show. On computers without a graphics card, such frames pile up, and
            // the next upload waits until all of them are drawn. That can take half a minute.
            _renderer.Upload(Stage.DrawList);
        }
        else if (!Stage.IsMinimized)
        {
            GraphicsDevice.Clear(Background);
            Stage.Dissolve.Advance(Stage.Loop.Clock.RealDelta);
            _renderer.Draw(Stage.DrawList, Stage.Dissolve.Opacity);
        }

        if (!_early.Filling.IsCompleted)
        {
            _preparedAt = now;
        }

        if (_options.Seconds <= now - _preparedAt && !_isUnfinished)
        {
            if (_options.Screenshot is { } picture)
            {
                Succeeded = Screenshot.Save(GraphicsDevice, picture);
            }

            End("its time is over");
        }
    }

    /// <summary>Called when the player returns to the window, perhaps from the system's settings.</summary>
    protected override void OnActivated(object sender, EventArgs args)
    {
        _screens?.Refresh();
        base.OnActivated(sender, args);
    }

    private void FollowCalls(double now)
    {
        if (now - _lookedAt >= CallPause)
        {
            _lookedAt = now;
            AnswerCall();
        }
    }

    /// <summary>Comes to the front if the player has started the game again.</summary>
    private void AnswerCall()
    {
        if (_only?.TakeCall(isStarting: !_early.AreReady) == true)
        {
            Log.Info("#app# The game was started again, so this window comes to the front");
            Sdl.ComeToFront(Window.Handle);
        }
    }

    private void FollowMinimizing()
    {
        if (Stage.IsMinimized == Sdl.IsMinimized(Window.Handle))
        {
            return;
        }

        Stage.IsMinimized = !Stage.IsMinimized;
        if (Stage.IsMinimized)
        {
            _wait.Pause();
            Sdl.LetScreenSleep();
        }
        else
        {
            Sdl.KeepScreenOn();
        }
    }

    private void ShowNotice()
    {
        if (_notice == Stage.Notice)
        {
            return;
        }

        _notice = Stage.Notice;
        Window.Title = _notice?.Title ?? Name;
        if (_notice == null)
        {
            _notices?.Clear();
        }
        else
        {
            PassOn(_notice).Forget("#push# Showing a notice");
        }
    }

    /// <summary>Lets the player's system show a notice. If it doesn't, the window asks for attention.</summary>
    private async Task PassOn(SystemNotice notice)
    {
        _notices ??= new SystemNotices(Stage.Art.Folder, () => SystemNotices.FindSystem(ComeBack));
        if (!await _notices.Show(notice) && _notice == notice)
        {
            Sdl.AskForAttention(Window.Handle);
        }
    }

    /// <summary>Brings the window to the front. Can be called on any thread.</summary>
    private void ComeBack() => _loop.Main.Post(() => Sdl.ComeToFront(Window.Handle));

    protected override void EndDraw()
    {
        if (!_isUnfinished)
        {
            Show();
        }

        if (Stage.IsMinimized && !_loop.IsBusy && !_early.Art.IsLoading)
        {
            // The wait ends at once when the player returns, so that they see the next frame without a delay.
            Sdl.WaitForEvent(RestingPause);
        }

        _held.IsInFrame = false;
    }

    private void Show()
    {
        if (!Stage.IsMinimized)
        {
            _wait.BeforeShowing();
            base.EndDraw();
            _wait.AfterShowing();
            Startup.FrameShown(isEmpty: false);
            _input ??= new WindowInput(Window, Stage);
        }

        if (!_hasSound)
        {
            // Look for a sound device only after the first picture is shown, because that takes some of the processor's
            // time.
            _hasSound = true;
            var output = new DefaultOutput(Stage.Audio, () => _clock.Elapsed.TotalSeconds, new SoundDevices());
            Stage.Audio.Output = new BackgroundOutput(
                Stage.Audio, _options.Record is { } file ? new RecordingOutput(Stage.Audio, output, file) : output);
        }
    }

    protected override void Dispose(bool disposing)
    {
        if (disposing)
        {
            _kept?.Save();
            _notices?.Dispose();
            if (_renderer != null)
            {
                // The software renderer waits forever if the window closes while it is still drawing.
                Sdl.FinishDrawing();
                _renderer.Dispose();
            }
        }

        base.Dispose(disposing);
    }
}
