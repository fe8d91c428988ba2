using System.Diagnostics;
using Kesh.Desktop.Audio;
using Kesh.Engine.Art;
using Kesh.Engine.Audio;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Kesh.Desktop;

/// <summary>
/// The window around a stage: steps the frame loop at most 60 times a second, feeds it what the player does and
/// shows what it draws.
/// </summary>
internal sealed class DesktopWindow : Game
{
    private const string Title = "Kesh";

    private static readonly System.Drawing.Size UsualSize = new(562, 1000);

    /// <summary>Pictures are made anew only when the player has let go of the window's edge.</summary>
    private const double QuietAfterResize = 0.3;

    /// <summary>
    /// They bring the login under way: its answer comes while the window gets its size and the graphics card its pictures.
    /// </summary>
    private const int UnseenFrames = 4;

    private readonly Options _options;
    private readonly FrameLoop _loop;
    private readonly Func<Stage, Task> _start;
    private readonly Stopwatch _clock = new();
    private readonly Stage _stage;
    private readonly KeptWindow? _kept;
    private readonly WindowInput _input;
    private readonly ArtLoader _art;
    private DrawListRenderer? _renderer;
    private double _lastTime;
    private double _preparedAt;
    private Task _preparing = Task.CompletedTask;
    private double _resizedAt;
    private bool _hasLookedForSound;
    private bool _hasSize;
    private string? _notice;

    /// <summary>For the log: who finds it without this line knows that the game was killed.</summary>
    private string _end = "its window was closed";

    /// <summary>Pictures are still missing in this frame: the window keeps the one before.</summary>
    private bool _isUnfinished;

    /// <param name="options">Size, and when to end.</param>
    /// <param name="loop">Gets the frames.</param>
    /// <param name="placeFile">Keeps where the player has the window; without it, each one opens in the middle.</param>
    /// <param name="start">
    /// Fills the stage. Its task ends when everything stands that was asked for: seconds until the picture count from there.
    /// </param>
    public DesktopWindow(Options options, FrameLoop loop, string? placeFile, Func<Stage, Task> start)
    {
        _options = options;
        _loop = loop;
        _start = start;
        Succeeded = options.Screenshot == null;
        _kept = placeFile != null && Sdl.GetScreens() is { Count: > 0 } screens ? new KeptWindow(placeFile, screens) : null;
        var size = options.Size ?? _kept?.Size ?? UsualSize;
        _ = new GraphicsDeviceManager(this)
        {
            PreferredBackBufferWidth = size.Width,
            PreferredBackBufferHeight = size.Height,
            PreferredDepthStencilFormat = DepthFormat.None,
            GraphicsProfile = GraphicsProfile.HiDef,
            // The cap below paces the frames; waiting for the screen too would halve them on some displays.
            SynchronizeWithVerticalRetrace = false,
        };
        IsFixedTimeStep = true;
        TargetElapsedTime = TimeSpan.FromSeconds(1.0 / 60.0);
        IsMouseVisible = true;
        InactiveSleepTime = TimeSpan.Zero;
        Window.Title = Title;
        Window.AllowUserResizing = true;
        _stage = new Stage(loop, size.Width, size.Height)
        {
            Clipboard = new SystemClipboard(),
            SystemLanguage = SystemLanguage.Find(),
        };
        _stage.QuitAsked += () => End("a screen asked for it");
        Exiting += (_, _) => Log.Info($"#app# The game ends: {_end}");
        _stage.Resized += () => _resizedAt = _clock.Elapsed.TotalSeconds;
        _input = new WindowInput(Window, _stage);
        // Here and not when the window stands, so that the first pictures can be drawn while it opens.
        _art = new ArtLoader(_stage.Art, loop.Main, DataFolders.Art, ArtScale);
        _art.Changed += _stage.MarkChanged;
    }

    public Stage Stage => _stage;

    /// <summary>Whether everything asked for on the command line was done.</summary>
    public bool Succeeded { get; private set; }

    /// <summary>Pictures are drawn for the reference canvas, which always fits into the window.</summary>
    private float ArtScale => Canvas.ArtScaleIn(_stage.Size);

    /// <param name="why">For the log.</param>
    public void End(string why)
    {
        _end = why;
        Exit();
    }

    protected override void LoadContent()
    {
        Startup.Mark("window");
        _kept?.Place(Window.Handle);
        _renderer = new DrawListRenderer(GraphicsDevice);
        _stage.Audio.CacheFolder = DataFolders.Sounds;
        _stage.Typesetter = new Typesetter(FontLibrary.Packaged, _art.Letters, Typesetter.IconsOf(_stage.Art));
        _preparing = _start(_stage);
        Startup.Mark("game");
        for (var i = 0; i < UnseenFrames; i++)
        {
            _loop.Step(0);
        }

        _clock.Start();
    }

    // One frame of ours is one drawn frame of the window. Its own updates may come several times in a row.
    protected override void Draw(GameTime gameTime)
    {
        if (!_hasSize)
        {
            // The system gives the window its size with the first picture shown: one drawn now would be cut off.
            _hasSize = true;

            // Only now its frame is known: before, the system took the place for the frame's, and the window sank by its title.
            _kept?.Place(Window.Handle);
            GraphicsDevice.Clear(new Color(24, 22, 37));
            return;
        }

        var now = _clock.Elapsed.TotalSeconds;
        var size = GraphicsDevice.PresentationParameters;
        _stage.Size = new System.Numerics.Vector2(size.BackBufferWidth, size.BackBufferHeight);
        if (now - _resizedAt > QuietAfterResize)
        {
            _art.SetScale(ArtScale);
        }

        _stage.IsMinimized = Sdl.IsMinimized(Window.Handle);
        _kept?.Follow(Window.Handle, now);
        _input.Read(IsActive);
        _loop.Step(now - _lastTime);
        _lastTime = now;
        ShowNotice();
        GraphicsDevice.Clear(new Color(24, 22, 37));
        _renderer!.Draw(_stage.DrawList);
        _isUnfinished = _art.IsLoading && _stage.DrawList.LacksPictures(_stage.Size);
        if (!_preparing.IsCompleted)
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

    private void ShowNotice()
    {
        if (_notice == _stage.Notice)
        {
            return;
        }

        _notice = _stage.Notice;
        Window.Title = _notice ?? Title;
        if (_notice != null)
        {
            Sdl.AskForAttention(Window.Handle);
        }
    }

    protected override void EndDraw()
    {
        if (_isUnfinished)
        {
            return;
        }

        base.EndDraw();
        Startup.FirstFrameShown();
        if (!_hasLookedForSound)
        {
            // Opening the device takes a while: the first picture shouldn't wait for it.
            _hasLookedForSound = true;
            IAudioOutput? output = DeviceOutput.TryOpen();
            _stage.Audio.Output = _options.Record is { } file
                ? new RecordingOutput(_stage.Audio, output ?? new SilentOutput(_loop.Clock), file)
                : output;
        }
    }

    protected override void Dispose(bool disposing)
    {
        if (disposing)
        {
            _kept?.Save();
            _stage.Dispose();
            _art.Dispose();
            _renderer?.Dispose();
        }

        base.Dispose(disposing);
    }
}
