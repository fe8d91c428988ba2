using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Text;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Engine.Ui;

/// <summary>Shows a text in its rectangle.</summary>
public sealed class Label : Graphic, ILayoutSource
{
    private TextLayout? _layout;
    private TextStyle _style = new();
    private string? _text = "";
    private Matrix3x2 _drawnAt;
    private bool _wasDrawn;

    public Label() => IsTouchable = false;

    public string Text
    {
        get => _text ??= _layout!.Text.ToString();
        set
        {
            value ??= "";
            if (_text == value)
            {
                return;
            }

            _text = value;
            if (_layout == null || _layout.SetText(value))
            {
                Changed();
            }
        }
    }

    /// <summary>Font, size, alignment and other settings. Use a <c>with</c> expression to change one of them.</summary>
    public TextStyle Style
    {
        get => _style;
        set
        {
            if (_style != value)
            {
                _style = value;
                if (_layout != null)
                {
                    _layout.Style = value;
                }

                Changed();
            }
        }
    }

    /// <summary>Whether the whole text fits into the rectangle; see <see cref="TextLayout.FitsBox"/>.</summary>
    public bool FitsBox => Placed is not { } layout || layout.FitsBox;

    /// <summary>
    /// Font size in window pixels, if the label is on an overlay canvas. If the text is fitted to its rectangle, this
    /// is the resulting size.
    /// </summary>
    public float PixelSize => Placed is { } layout ? layout.FontSize * Node.WorldScale.Y : 0f;

    /// <summary>
    /// The bounding box of the text's lines, in world units. The label's rectangle may be far larger.
    /// </summary>
    public Box WorldLetters
    {
        get
        {
            var (min, max) = Placed?.Taken ?? default;
            var corner = Node.Rect!.LocalBox.Min;
            return new Box(corner + min, corner + max).Transform(Node.WorldMatrix);
        }
    }

    /// <summary>
    /// The layout of the text in the current rectangle. It can be null while the label isn't on a stage.
    /// </summary>
    internal TextLayout? Placed
    {
        get
        {
            if (Find() is { } layout && Node.Rect is { } rect)
            {
                layout.Box = rect.Size;
                return layout;
            }

            return null;
        }
    }

    /// <summary>
    /// Sets the text. Use this for texts that change often, because it creates no string once the label has been drawn.
    /// </summary>
    public void SetText(ReadOnlySpan<char> text)
    {
        if (_layout == null)
        {
            // Compare the texts before allocating a string, because countdowns usually set the same text again. If the
            // label already has a layout, the layout compares them.
            if (!text.SequenceEqual(_text))
            {
                Text = text.ToString();
            }
        }
        else if (_layout.SetText(text))
        {
            _text = null;
            Changed();
        }
    }

    public LayoutWish Measure(int axis)
    {
        // An empty text asks for no space.
        if (Find() is not { Text.Length: > 0 } layout)
        {
            return default;
        }

        // Round up, so that rounding errors in a layout don't break the line.
        return axis == 0
            ? new LayoutWish(0f, MathF.Ceiling(layout.Measure().X))
            : new LayoutWish(0f, layout.Measure(Node.Rect!.Size.X).Y);
    }

    protected override void Draw(DrawList list, in DrawScope scope, UiRect rect)
    {
        if (Placed is { } layout && layout.Text.Length > 0)
        {
            var place = Matrix3x2.CreateTranslation(rect.LocalBox.Min) * Node.WorldMatrix;
            layout.Draw(list, place, scope, ShownColor);

            // A moving text isn't aligned to pixels. Draw it once more after it has stopped, so that it is sharp again.
            if (_drawnAt != (_drawnAt = place * scope.View) && _wasDrawn)
            {
                MarkChanged();
            }

            _wasDrawn = true;
        }
    }

    private TextLayout? Find()
    {
        if (_layout == null && HasNode && Node.Stage is { } stage)
        {
            _layout = new TextLayout(stage.Typesetter) { Style = _style };
            _layout.SetText(_text);
        }

        return _layout;
    }

    private void Changed()
    {
        MarkChanged();
        if (IsRunning)
        {
            Node.Rect?.MarkForLayout();
        }
    }
}
