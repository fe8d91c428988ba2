using Kesh.Engine.Text;
using SkiaSharp;

namespace Kesh.Ui.Tool.Motion;

/// <summary>
/// Puts the frames of a film side by side, with a label above each. A sheet is saved as soon as it is full, so that
/// long films need little memory.
/// </summary>
internal sealed class FrameSheets : IDisposable
{
    private const int Width = 1960;
    private const int Height = 1460;
    private const int LabelHeight = 20;
    private const int Gap = 8;

    private readonly string _name;
    private readonly SKSizeI _frame;
    private readonly int _columns;
    private readonly int _places;
    private readonly SKSurface _surface;
    private readonly SKPaint _ink = new() { IsAntialias = true, Color = SKColors.Black };
    private readonly SKFont _font = new(
        SKTypeface.FromFile(Path.Combine(AppContext.BaseDirectory, "fonts", FontLibrary.Regular + ".ttf")), LabelHeight * 0.75f);

    private int _page = 1;
    private int _used;

    /// <param name="name">Path of the PNG files without their number and extension.</param>
    /// <param name="frame">Size of each frame, in pixels.</param>
    public FrameSheets(string name, SKSizeI frame)
    {
        (_name, _frame) = (name, frame);
        _columns = Math.Max(1, Width / (frame.Width + Gap));
        var rows = Math.Max(1, Height / (frame.Height + LabelHeight + Gap));
        _places = _columns * rows;
        _surface = SKSurface.Create(new SKImageInfo(_columns * (frame.Width + Gap), rows * (frame.Height + LabelHeight + Gap)));
    }

    public void Add(string label, SKImage frame)
    {
        if (_used == _places)
        {
            Save();
            _page++;
        }

        if (_used == 0)
        {
            _surface.Canvas.Clear(SKColors.White);
        }

        var (x, y) = (_used % _columns * (_frame.Width + Gap), _used / _columns * (_frame.Height + LabelHeight + Gap));
        _surface.Canvas.DrawText(label, x, y + (LabelHeight * 0.8f), SKTextAlign.Left, _font, _ink);
        _surface.Canvas.DrawImage(frame, x, y + LabelHeight, SKSamplingOptions.Default);
        _used++;
    }

    public void Dispose()
    {
        if (_used > 0)
        {
            Save();
        }

        _surface.Dispose();
        _ink.Dispose();
        _font.Typeface?.Dispose();
        _font.Dispose();
    }

    private void Save()
    {
        using var sheet = _surface.Snapshot();
        using var data = sheet.Encode(SKEncodedImageFormat.Png, 90);
        File.WriteAllBytes($"{_name}-{_page:00}.png", data.ToArray());
        _used = 0;
    }
}
