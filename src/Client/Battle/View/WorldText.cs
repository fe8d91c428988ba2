using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Text;

namespace Kesh.Client.Battle.View;

/// <summary>
/// A number in the world, centred on its node. The font size is in drawing units: 100 of them make one world unit.
/// </summary>
public sealed class WorldText : Renderer
{
    private const float Unit = 0.01f;
    private static readonly Vector2 Box = new(400f, 100f);

    private TextStyle _style = new() { Font = FontLibrary.Black, Outline = 0.13f, OutlineColor = new(0x2b, 0x1a, 0x30), IsRich = false };
    private TextLayout? _layout;
    private int _number;

    public float FontSize
    {
        get => _style.Size;
        set
        {
            if (_style.Size != value)
            {
                _style = _style with { Size = value };
                MarkChanged();
            }
        }
    }

    /// <summary>Whether the text moves or grows. Then it isn't aligned to whole pixels.</summary>
    public bool Glides
    {
        get => _style.Glides;
        init => _style = _style with { Glides = value };
    }

    public int Number
    {
        get => _number;
        set => SetShown(ref _number, value);
    }

    protected override void Draw(DrawList list, in DrawScope scope)
    {
        _layout ??= new TextLayout(Stage.Typesetter) { Box = Box };
        _layout.Style = _style;
        Span<char> digits = stackalloc char[12];
        _number.TryFormat(digits, out var length);
        _layout.SetText(digits[..length]);
        var place = Matrix3x2.CreateTranslation(-Box / 2f) * Matrix3x2.CreateScale(Unit) * Node.WorldMatrix;
        _layout.Draw(list, place, scope, ShownColor);
    }
}
