namespace Kesh.Engine.Text;

/// <summary>
/// A line of text. Its width doesn't include the spaces at its end. Measures are shares of the font size.
/// </summary>
internal readonly record struct TextLine(int First, int Count, float Width, float Tallest);

/// <summary>
/// Splits a text into lines: at line breaks and, if its width is limited, at spaces or inside words that are too long.
/// </summary>
internal static class LineBreaker
{
    /// <param name="widest">Maximum width as a share of the font size; infinite for no wrapping.</param>
    public static void Break(ReadOnlySpan<TextItem> items, float widest, List<TextLine> lines)
    {
        lines.Clear();
        // Allow for rounding errors, so that a text fits into a width that was measured from it.
        widest += 1e-3f;
        var first = 0;
        var lastSpace = -1;
        var width = 0f;
        for (var i = 0; i < items.Length; i++)
        {
            ref readonly var item = ref items[i];
            if (item.Character == '\n')
            {
                lines.Add(Line(items, first, i));
                (first, lastSpace, width) = (i + 1, -1, 0f);
                continue;
            }

            if (item.IsSpace)
            {
                lastSpace = i;
            }
            else if (width + item.Advance > widest && i > first)
            {
                var end = lastSpace >= 0 ? lastSpace + 1 : i;
                lines.Add(Line(items, first, end));
                (first, lastSpace, width) = (end, -1, 0f);
                for (var j = end; j < i; j++)
                {
                    width += items[j].Advance;
                }
            }

            width += item.Advance;
        }

        lines.Add(Line(items, first, items.Length));
    }

    private static TextLine Line(ReadOnlySpan<TextItem> items, int first, int end)
    {
        var (width, visible, tallest) = (0f, 0f, 0f);
        for (var i = first; i < end; i++)
        {
            width += items[i].Advance;
            tallest = Math.Max(tallest, items[i].Scale);
            if (!items[i].IsSpace)
            {
                visible = width;
            }
        }

        return new TextLine(first, end - first, visible, tallest > 0f ? tallest : 1f);
    }
}
