using Kesh.Client.Ui.Tools;
using Kesh.Runtime;
using SkiaSharp;

namespace Kesh.Desktop.Ui.Motion;

/// <summary>
/// Records a game's frames as a player with a fast computer sees them, and saves those in which something changes.
/// </summary>
internal sealed class FrameRecorder : IDisposable
{
    /// <summary>Maximum size of a frame in the pictures, in pixels.</summary>
    private static readonly SKSizeI MaxFrame = new(480, 430);

    /// <summary>Number of grey cells along the longer side of the window.</summary>
    private const int LongSide = 16;

    private const int ShortSide = 9;

    /// <summary>Size of the blocks in which a frame is compared with the latest saved one, in pixels.</summary>
    private const int Block = 8;

    /// <summary>Minimum change of a block's brightness in a frame that is saved, from 0 to 255.</summary>
    private const int LeastChange = 6;

    private readonly PaintedGame _game;
    private readonly float _scale;
    private readonly SKSurface _surface;
    private readonly FrameSheets? _sheets;
    private readonly ElementWatch _elements;
    private readonly IDisposable _step;
    private readonly List<byte[]> _cells = [];
    private byte[] _saved = [];
    private double _time;
    private string _mark = "";

    /// <param name="game">The game. Each of its frames is 1/60 s long.</param>
    /// <param name="name">Path of the pictures without their number and extension; null to save none.</param>
    public FrameRecorder(PaintedGame game, string? name)
    {
        _game = game;
        var size = game.Stage.Size;
        _scale = ScaleIn(size.X, size.Y);
        var frame = new SKSizeI((int)(size.X * _scale), (int)(size.Y * _scale));
        _surface = SKSurface.Create(new SKImageInfo(frame.Width, frame.Height, SKColorType.Rgba8888));
        _sheets = name == null ? null : new FrameSheets(name, frame);
        _elements = new ElementWatch(game.Stage);
        _time = game.Stage.Loop.Clock.RealTime;

        // The list of what to draw is complete at the end of a frame.
        _step = game.Stage.Loop.Every(FramePhase.EndOfFrame, Record);
    }

    /// <summary>Returns how much smaller the frames are than a window of this size.</summary>
    public static float ScaleIn(float width, float height) => Math.Min(MaxFrame.Width / width, MaxFrame.Height / height);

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
        var canvas = _surface.Canvas;
        canvas.Save();
        canvas.Scale(_scale);
        var isNew = _game.TryPaint(canvas);
        canvas.Restore();
        using var pixels = _surface.PeekPixels();
        if (isNew)
        {
            _elements.Look(_cells.Count);
        }

        var (columns, rows) = pixels.Width > pixels.Height ? (LongSide, ShortSide) : (ShortSide, LongSide);
        _cells.Add(Shrink(pixels, columns, rows));
        if (_sheets == null)
        {
            return;
        }

        var blocks = Shrink(pixels, pixels.Width / Block, pixels.Height / Block);
        if (_saved.Length == 0 || _mark != "" || blocks.Zip(_saved).Any(static pair => Math.Abs(pair.First - pair.Second) >= LeastChange))
        {
            using var frame = _surface.Snapshot();
            _sheets.Add($"{_cells.Count - 1}: {TimeOf(_cells.Count - 1)} {_mark}", frame);
            (_saved, _mark) = (blocks, "");
        }
    }

    /// <summary>Returns the average brightness of each cell of a grid, row by row.</summary>
    private static byte[] Shrink(SKPixmap pixels, int columns, int rows)
    {
        var sums = new int[columns * rows];
        var counts = new int[columns * rows];
        var bytes = pixels.GetPixelSpan();
        for (var y = 0; y < pixels.Height; y++)
        {
            var row = bytes.Slice(y * pixels.RowBytes, pixels.Width * 4);
            var first = y * rows / pixels.Height * columns;
            for (var x = 0; x < pixels.Width; x++)
            {
                var cell = first + (x * columns / pixels.Width);
                sums[cell] += ((row[x * 4] * 77) + (row[(x * 4) + 1] * 151) + (row[(x * 4) + 2] * 28)) >> 8;
                counts[cell]++;
            }
        }

        return [.. sums.Zip(counts, static (sum, count) => (byte)(sum / count))];
    }
}
