using Kesh.Client.Ui.Tools;
using Kesh.Engine.Drawing;
using Kesh.Runtime;
using SkiaSharp;

namespace Kesh.Ui.Tool.Motion;

/// <summary>
/// Records a game's frames as a player with a fast computer sees them, and saves those in which something changes.
/// </summary>
internal sealed class FrameRecorder : IDisposable
{
    /// <summary>Maximum size of a frame in the pictures, in pixels.</summary>
    private static readonly SKSizeI MaxFrame = new(480, 430);

    /// <summary>Maximum size of a frame if no pictures are saved, in pixels.</summary>
    private static readonly SKSizeI MaxUnsaved = new(160, 160);

    /// <summary>Number of grey cells along the longer side of the window.</summary>
    private const int LongSide = 16;

    private const int ShortSide = 9;

    /// <summary>Size of the blocks in which a frame is compared with the latest saved one, in pixels.</summary>
    private const int Block = 8;

    /// <summary>
    /// Minimum change of brightness in a frame that is saved, from 0 to 255, added up over all blocks. Otherwise, idle
    /// figures would fill most sheets.
    /// </summary>
    private const int LeastChange = 400;

    private readonly PaintedGame _game;
    private readonly float _scale;
    private readonly SKSurface _surface;
    private readonly FrameSheets? _sheets;
    private readonly ElementWatch _elements;
    private readonly IDisposable _step;
    private readonly List<byte[]> _cells = [];

    /// <summary>The previous frame while it dissolves; otherwise null.</summary>
    private SKImage? _dissolving;

    /// <summary><see cref="Dissolve.Count"/> of that frame.</summary>
    private int _dissolveCount;

    /// <summary>Version of the list of what to draw that was painted last.</summary>
    private int _painted;
    private byte[] _saved = [];
    private double _time;
    private string _mark = "";

    /// <param name="game">The game. Each of its frames is 1/60 s long.</param>
    /// <param name="name">Path of the pictures without their number and extension; null to save none.</param>
    public FrameRecorder(PaintedGame game, string? name)
    {
        _game = game;
        var size = game.Stage.Size;
        _scale = ScaleIn(size.X, size.Y, name != null);
        var frame = new SKSizeI((int)(size.X * _scale), (int)(size.Y * _scale));
        _surface = SKSurface.Create(new SKImageInfo(frame.Width, frame.Height, SKColorType.Rgba8888));
        _sheets = name == null ? null : new FrameSheets(name, frame);
        _elements = new ElementWatch(game.Stage);
        _time = game.Stage.Loop.Clock.RealTime;
        _dissolveCount = game.Stage.Dissolve.Count;

        // The list of what to draw is complete at the end of a frame.
        _step = game.Stage.Loop.Every(FramePhase.EndOfFrame, Record);
    }

    /// <summary>Returns how much smaller the frames are than a window of this size.</summary>
    public static float ScaleIn(float width, float height, bool isSaved)
    {
        var most = isSaved ? MaxFrame : MaxUnsaved;
        return Math.Min(most.Width / width, most.Height / height);
    }

    /// <summary>Writes a text beside the next frame that is saved.</summary>
    public void Mark(string text) => _mark = _mark == "" ? text : $"{_mark}, {text}";

    /// <summary>Ends the recording. Returns a line for each flash.</summary>
    public List<string> End(out List<string> elements)
    {
        _step.Dispose();
        elements = _elements.End();
        return [.. FlashCheck.Find(_cells).Select(static flash => $"{TimeOf(flash.First)} to {TimeOf(flash.End)}: the window flashes")];
    }

    public void Dispose()
    {
        _step.Dispose();
        _sheets?.Dispose();
        _surface.Dispose();
        _dissolving?.Dispose();
    }

    internal static string TimeOf(int frame) => $"{frame / 60.0:0.000} s";

    private void Record()
    {
        // Time stands still while the simulated game waits for an answer. A player doesn't see these frames.
        var now = _game.Stage.Loop.Clock.RealTime;
        if (now == _time)
        {
            return;
        }

        _time = now;
        KeepPrevious();
        if ((_painted == _game.Stage.DrawList.Version && _dissolving == null) || !TryPaint())
        {
            // The window still shows the previous frame.
            _cells.AddRange(_cells.TakeLast(1).ToArray());
            return;
        }

        _painted = _game.Stage.DrawList.Version;
        _elements.Look(_cells.Count);
        using var pixels = _surface.PeekPixels();
        var (columns, rows) = pixels.Width > pixels.Height ? (LongSide, ShortSide) : (ShortSide, LongSide);
        _cells.Add(Shrink(pixels, columns, rows));
        if (_sheets == null)
        {
            return;
        }

        var blocks = Shrink(pixels, pixels.Width / Block, pixels.Height / Block);
        if (_saved.Length == 0 || _mark != "" || blocks.Zip(_saved).Sum(static pair => Math.Abs(pair.First - pair.Second)) >= LeastChange)
        {
            using var frame = _surface.Snapshot();
            _sheets.Add($"{_cells.Count - 1}: {TimeOf(_cells.Count - 1)} {_mark}", frame);
            (_saved, _mark) = (blocks, "");
        }
    }

    /// <summary>Keeps a picture of the previous frame if it has to dissolve, as the real window does.</summary>
    private void KeepPrevious()
    {
        var dissolve = _game.Stage.Dissolve;
        if (dissolve.Opacity <= 0f || _dissolveCount != dissolve.Count)
        {
            _dissolving?.Dispose();
            _dissolving = dissolve.Opacity <= 0f || _cells.Count == 0 ? null : _surface.Snapshot();
            _dissolveCount = dissolve.Count;
        }
    }

    private bool TryPaint()
    {
        var canvas = _surface.Canvas;
        canvas.Save();
        canvas.Scale(_scale);
        var isPainted = _game.TryPaint(canvas, PaintPrevious);
        canvas.Restore();
        return isPainted;
    }

    private void PaintPrevious()
    {
        _game.Stage.Dissolve.Advance(_game.Stage.Loop.Clock.RealDelta);
        if (_dissolving == null)
        {
            return;
        }

        var canvas = _surface.Canvas;
        canvas.Save();
        canvas.ResetMatrix();
        using var paint = new SKPaint { Color = SKColors.White.WithAlpha((byte)(_game.Stage.Dissolve.Opacity * 255f)) };
        canvas.DrawImage(_dissolving, 0f, 0f, SKSamplingOptions.Default, paint);
        canvas.Restore();
    }

    /// <summary>Returns the average brightness of each cell of a grid, row by row.</summary>
    private static byte[] Shrink(SKPixmap pixels, int columns, int rows)
    {
        var cells = new byte[columns * rows];
        var bytes = pixels.GetPixelSpan();
        for (var cell = 0; cell < cells.Length; cell++)
        {
            var (column, row) = (cell % columns, cell / columns);
            var (left, right) = (column * pixels.Width / columns, (column + 1) * pixels.Width / columns);
            var (top, bottom) = (row * pixels.Height / rows, (row + 1) * pixels.Height / rows);
            var sum = 0;
            for (var y = top; y < bottom; y++)
            {
                foreach (var value in bytes.Slice((y * pixels.RowBytes) + (left * 4), (right - left) * 4))
                {
                    sum += value;
                }
            }

            // The fourth value of each pixel is its opacity, which is always 255.
            var count = (right - left) * (bottom - top);
            cells[cell] = (byte)((sum - (255 * count)) / (3 * count));
        }

        return cells;
    }
}
