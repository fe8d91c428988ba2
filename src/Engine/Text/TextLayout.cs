using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Text;

/// <summary>
/// Arranges a text in a box and draws it. Only what has changed is calculated again, and memory is reused, so a counter
/// that changes every frame allocates nothing.
/// </summary>
/// <remarks>Positions are in the node's units from the bottom left corner of the box, with y up.</remarks>
public sealed class TextLayout(Typesetter typesetter)
{
    private const int MaxBalanced = 6;
    private const int BalancingSteps = 6;

    private readonly TextParser _parser = new(typesetter);
    private readonly List<TextLine> _lines = [];
    private readonly List<TextLine> _measured = [];
    private readonly TextPainter _painter = new(typesetter.Glyphs);
    private TextItem[] _items = new TextItem[16];
    private int _count;
    private char[] _text = [];
    private int _length;
    private TextStyle _style = new();
    private Vector2 _box;
    private bool _unread = true;
    private bool _unplaced = true;
    private float _fontSize;

    // Keep the last result of Measure, because layout groups often ask for the same width again.
    private float _measuredWidth = float.NaN;
    private Vector2 _measuredSize;

    public ReadOnlySpan<char> Text => _text.AsSpan(0, _length);

    public TextStyle Style
    {
        get => _style;
        set
        {
            if (_style != value)
            {
                _style = value;
                Forget();
            }
        }
    }

    /// <summary>Size of the box that the text has to fit into.</summary>
    public Vector2 Box
    {
        get => _box;
        set
        {
            if (_box != value)
            {
                _box = value;
                _unplaced = true;
            }
        }
    }

    /// <summary>The font size in use. With <see cref="TextStyle.AutoSize"/>, it depends on the box.</summary>
    public float FontSize
    {
        get
        {
            Place();
            return _fontSize;
        }
    }

    public int LineCount
    {
        get
        {
            Place();
            return _lines.Count;
        }
    }

    /// <summary>
    /// Whether the whole text fits into the box without broken words. If the style doesn't interpret tags, broken words
    /// are allowed, because such texts are often long names without spaces.
    /// </summary>
    public bool FitsBox
    {
        get
        {
            Place();
            return StaysInBox(_fontSize) && !(_style.IsRich && BreaksWords());
        }
    }

    /// <summary>
    /// Bottom left and top right corner of the area that the lines take. It may be smaller or larger than the box.
    /// </summary>
    public (Vector2 Min, Vector2 Max) Taken
    {
        get
        {
            Place();
            var (min, max) = (new Vector2(float.PositiveInfinity), new Vector2(float.NegativeInfinity));
            foreach (ref readonly var item in _items.AsSpan(0, _count))
            {
                // Skip line breaks, because they have no position.
                if (item.Character == '\n')
                {
                    continue;
                }

                var foot = FootOf(item.Pen);
                (min, max) = (Vector2.Min(min, foot), Vector2.Max(max, foot + new Vector2(item.Advance * _fontSize, LineHeight)));
            }

            return min.X <= max.X ? (min, max) : default;
        }
    }

    /// <summary>Changes the text. Returns false if it is the same as before.</summary>
    public bool SetText(ReadOnlySpan<char> text)
    {
        if (Text.SequenceEqual(text))
        {
            return false;
        }

        if (_text.Length < text.Length)
        {
            _text = new char[Math.Max(text.Length, 16)];
        }

        text.CopyTo(_text);
        _length = text.Length;
        Forget();
        return true;
    }

    /// <summary>
    /// Returns the size of the text at its normal font size. If the style wraps, lines are broken at the given width.
    /// </summary>
    public Vector2 Measure(float widest = float.PositiveInfinity)
    {
        Read();
        if (_measuredWidth != widest)
        {
            _measuredWidth = widest;
            _measuredSize = SizeAt(_style.Size, widest, _measured);
        }

        return _measuredSize;
    }

    /// <summary>Returns the lower end of the caret before the character with this index.</summary>
    public Vector2 CaretAt(int index)
    {
        Place();
        foreach (var line in _lines)
        {
            for (var i = line.First; i < line.First + line.Count; i++)
            {
                if (_items[i].Source >= index)
                {
                    return FootOf(_items[i].Pen);
                }
            }

            if (line.First + line.Count < _count && _items[line.First + line.Count].Source >= index)
            {
                return EndOf(line);
            }
        }

        return EndOf(_lines[^1]);
    }

    /// <summary>Returns the index whose caret position is nearest to a point.</summary>
    public int IndexAt(Vector2 point)
    {
        Place();
        var best = 0;
        var bestDistance = float.PositiveInfinity;
        for (var i = 0; i <= _count; i++)
        {
            var index = i < _count ? _items[i].Source : _length;
            var caret = CaretAt(index);
            var row = Math.Max(0f, Math.Max(caret.Y - point.Y, point.Y - caret.Y - LineHeight));
            var distance = (row * 1000f) + Math.Abs(caret.X - point.X);
            if (distance < bestDistance)
            {
                (best, bestDistance) = (index, distance);
            }
        }

        return best;
    }

    /// <summary>Height of a line at the font size in use.</summary>
    public float LineHeight => FontSize * BaseFont.LineHeight * _style.LineSpacing;

    /// <summary>Draws the text, with the bottom left corner of its box at the matrix's origin.</summary>
    public void Draw(DrawList list, in Matrix3x2 world, in DrawScope scope, Rgba color)
    {
        Place();
        _painter.Draw(_items.AsSpan(0, _count), _style, _fontSize, list, world, scope, color);
    }

    /// <summary>
    /// Creates the shapes of the characters in advance, for a text that will grow or shrink between two sizes. Use it
    /// with <see cref="TextStyle.Glides"/>.
    /// </summary>
    /// <param name="smallest">Smallest font size in window pixels.</param>
    /// <param name="largest">Largest font size in window pixels.</param>
    public void PrepareGliding(float smallest, float largest)
    {
        Place();
        _painter.PrepareGliding(_items.AsSpan(0, _count), _style.Outline, smallest, largest);
    }

    private Font BaseFont => typesetter.Fonts.Get(_style.Font);

    private void Forget()
    {
        _unread = _unplaced = true;
        _measuredWidth = float.NaN;
    }

    private void Read()
    {
        if (_unread)
        {
            _unread = false;
            _parser.Parse(Text, _style, ref _items, out _count);
        }
    }

    private void Place()
    {
        if (!_unplaced)
        {
            return;
        }

        Read();
        _unplaced = false;
        _fontSize = _style.AutoSize ? FittingSize() : _style.Size;
        var height = SizeAt(_fontSize, _box.X, _lines).Y;
        if (_style is { Align: TextAlign.Center, Wraps: true } && _lines.Count is > 1 and <= MaxBalanced)
        {
            Balance(_lines.Count);
        }

        var top = _style.Anchor switch
        {
            TextAnchor.Top => _box.Y,
            TextAnchor.Middle => (_box.Y + height) / 2f,
            _ => height,
        };
        var font = BaseFont;
        foreach (var line in _lines)
        {
            var width = line.Width * _fontSize;
            var x = _style.Align switch
            {
                TextAlign.Left => 0f,
                TextAlign.Center => (_box.X - width) / 2f,
                _ => _box.X - width,
            };
            var baseline = top - (font.Ascent * line.Tallest * _fontSize);
            for (var i = line.First; i < line.First + line.Count; i++)
            {
                ref var item = ref _items[i];
                item.Pen = new Vector2(x, baseline + item.Rise);
                x += item.Advance * _fontSize;
            }

            top -= font.LineHeight * line.Tallest * _fontSize * _style.LineSpacing;
        }

        _painter.Forget();
    }

    /// <summary>
    /// Makes the lines of a short centred text more equal in length, so that the last one is rarely a single word.
    /// </summary>
    private void Balance(int count)
    {
        var (low, high) = (_box.X / 2f, _box.X);
        for (var i = 0; i < BalancingSteps; i++)
        {
            var middle = (low + high) / 2f;
            SizeAt(_fontSize, middle, _lines);
            (low, high) = _lines.Count > count || BreaksWords() ? (middle, high) : (low, middle);
        }

        SizeAt(_fontSize, high, _lines);
    }

    private float FittingSize()
    {
        var (low, high) = (Math.Min(_style.MinSize, _style.MaxSize), _style.MaxSize);
        if (Fits(high))
        {
            return high;
        }

        // Stop at a quarter of a unit, because smaller differences aren't visible.
        while (high - low > 0.25f)
        {
            var middle = (low + high) / 2f;
            (low, high) = Fits(middle) ? (middle, high) : (low, middle);
        }

        return low;
    }

    private bool Fits(float size) => StaysInBox(size) && !BreaksWords();

    private bool StaysInBox(float size)
    {
        var taken = SizeAt(size, _box.X, _lines);
        return taken.X <= _box.X + 1e-3f && taken.Y <= _box.Y + 1e-3f;
    }

    /// <summary>Whether a line begins inside a word.</summary>
    private bool BreaksWords()
    {
        for (var i = 1; i < _lines.Count; i++)
        {
            var first = _lines[i].First;
            if (first > 0 && !_items[first - 1].IsSpace)
            {
                return true;
            }
        }

        return false;
    }

    private Vector2 SizeAt(float size, float widest, List<TextLine> lines)
    {
        var perUnit = 1f / Math.Max(size, 1e-3f);
        LineBreaker.Break(_items.AsSpan(0, _count), _style.Wraps ? widest * perUnit : float.PositiveInfinity, lines);
        var (width, height) = (0f, 0f);
        foreach (var line in lines)
        {
            width = Math.Max(width, line.Width);
            height += line.Tallest;
        }

        return new Vector2(width, height * BaseFont.LineHeight * _style.LineSpacing) * size;
    }

    private Vector2 FootOf(Vector2 pen) => new(pen.X, pen.Y - (BaseFont.Descent * _fontSize));

    private Vector2 EndOf(TextLine line)
    {
        if (line.Count == 0)
        {
            // An empty line has no items, so calculate its position from the number of lines and the box.
            var place = _lines.IndexOf(line);
            var x = _style.Align switch { TextAlign.Left => 0f, TextAlign.Center => _box.X / 2f, _ => _box.X };
            var all = _lines.Count * LineHeight;
            var top = _style.Anchor switch
            {
                TextAnchor.Top => _box.Y,
                TextAnchor.Middle => (_box.Y + all) / 2f,
                _ => all,
            };
            return new Vector2(x, top - ((place + 1) * LineHeight));
        }

        ref readonly var last = ref _items[line.First + line.Count - 1];
        return FootOf(last.Pen + new Vector2(last.Advance * _fontSize, 0f));
    }
}
