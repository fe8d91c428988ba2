using Kesh.Client.Ui.Markup;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Layout;

/// <summary>
/// Keeps edges of a UI element at fixed distances from the opposite edges of its parent, for example the element's left
/// edge 10 units from the parent's right edge. The element must be anchored to the parent's middle.
/// </summary>
public sealed class ContentBorderConstraint : Component
{
    private UiRect? _parent;

    public float? Left { get; init; }

    public float? Right { get; init; }

    public float? Top { get; init; }

    public float? Bottom { get; init; }

    protected override void OnEnable()
    {
        _parent = Node.Parent?.Rect;
        if (_parent != null)
        {
            _parent.SizeChanged += Fit;
            Fit();
        }
    }

    protected override void OnDisable()
    {
        if (_parent != null)
        {
            _parent.SizeChanged -= Fit;
        }
    }

    /// <summary>Reads a text such as "left 10 top -4", which names edges and their distances.</summary>
    internal static ContentBorderConstraint Read(MarkupElement element, string text)
    {
        var words = MarkupElement.Words(text);
        float? Edge(string name) => Array.IndexOf(words, name) is >= 0 and var at && at + 1 < words.Length
            ? element.ReadNumber(words[at + 1])
            : null;

        var result = new ContentBorderConstraint { Left = Edge("left"), Right = Edge("right"), Top = Edge("top"), Bottom = Edge("bottom") };
        var count = new[] { result.Left, result.Right, result.Top, result.Bottom }.Count(edge => edge != null);
        return count > 0 && count * 2 == words.Length ? result : throw element.Fault($"\"{text}\" should name edges with numbers: left 10 top 4");
    }

    private void Fit()
    {
        var (rect, size) = (Node.Rect!, _parent!.Size);
        if (size.X == 0f)
        {
            return;
        }

        if (Left is { } left)
        {
            rect.OffsetMin = new((size.X * 0.5f) + left, 0f);
        }

        if (Bottom is { } bottom)
        {
            rect.OffsetMin = rect.OffsetMin with { Y = (size.Y * 0.5f) + bottom };
        }

        if (Right is { } right)
        {
            rect.OffsetMax = new(right - (size.X * 0.5f), 0f);
        }

        if (Top is { } top)
        {
            rect.OffsetMax = rect.OffsetMax with { Y = top - (size.Y * 0.5f) };
        }
    }
}
