/*
 * Builds a layout group from a short line of words. Add takes the first word as the kind of
 * layout, then repeatedly takes a word with the numbers that follow it and passes them to TrySet,
 * which sets the matching property. All steps consume the same queue, so their order decides which
 * word a number or place belongs to. A word that the chosen kind doesn't know ends in a fault.
 */
using System.Numerics;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Client.Ui.Markup;

/// <summary>
/// Reads how an element lays out its children. Examples are "row gap 12 align center", "column pad 20 10 expand" and
/// "grid cell 150 200 columns 3 center-last".
/// </summary>
internal static class LayoutReader
{
    /// <summary>
    /// Only the fault message uses this list, and parsing doesn't check it. A word added to TrySet
    /// must be added here by hand.
    /// </summary>
    public const string Words =
        "row column grid gap pad align reversed control control-width control-height expand expand-width expand-height " +
        "cell to columns rows from center-last";

    public static LayoutGroup Add(Node node, MarkupElement element, string text)
    {
        var words = new Queue<string>(MarkupElement.Words(text));
        LayoutGroup group = (words.TryDequeue(out var kind) ? kind : "") switch
        {
            "row" => new RowLayout(),
            "column" => new ColumnLayout(),
            "grid" => new GridLayout(),
            _ => throw element.Fault("a layout begins with row, column or grid"),
        };
        while (words.TryDequeue(out var word))
        {
            var numbers = new List<float>();
            // Collects the numbers up to the next word. In "row gap 12 align center", "gap" gets
            // 12 and "align" gets none.
            while (words.TryPeek(out var next) && (char.IsAsciiDigit(next[0]) || next[0] is '-' or '.'))
            {
                numbers.Add(element.ReadNumber(words.Dequeue()));
            }

            if (!TrySet(group, element, word, numbers, words))
            {
                throw element.Fault($"a {kind} has no \"{word}\"; the words are {Words}");
            }
        }

        return node.Add(group);
    }

    /// <summary>
    /// Returns false for a word that this kind of layout doesn't have, and Add reports it. The
    /// queue is passed along because "align" and "from" take their place name from it.
    /// </summary>
    private static bool TrySet(LayoutGroup group, MarkupElement element, string word, List<float> numbers, Queue<string> words)
    {
        switch (word)
        {
            case "pad":
                // The numbers are joined to text again because ReadEdges, which interprets them,
                // reads text.
                group.Padding = Placing.ToPadding(element.ReadEdges(string.Join(' ', numbers)));
                return true;
            case "align":
                group.Align = ReadPlace();
                return true;
        }

        return group switch
        {
            GridLayout grid => TrySetGrid(grid),
            LineLayout line => TrySetLine(line),
            _ => false,
        };

        bool TrySetGrid(GridLayout grid)
        {
            switch (word)
            {
                case "gap":
                    grid.Spacing = Pair();
                    break;
                case "cell":
                    grid.Cell = Pair();
                    break;
                case "to":
                    grid.LargestCell = Pair();
                    break;
                case "columns":
                    (grid.Limit, grid.LimitCount) = (GridLimit.Columns, (int)One());
                    break;
                // Columns and rows share one limit, so the later of the two words replaces the
                // earlier.
                case "rows":
                    (grid.Limit, grid.LimitCount) = (GridLimit.Rows, (int)One());
                    break;
                case "from":
                    grid.Corner = ReadPlace();
                    break;
                case "center-last":
                    grid.CentersLastLine = true;
                    break;
                default:
                    return false;
            }

            return true;
        }

        bool TrySetLine(LineLayout line)
        {
            switch (word)
            {
                case "gap":
                    line.Spacing = One();
                    break;
                case "reversed":
                    line.IsReversed = true;
                    break;
                case "control":
                    line.ControlsWidth = line.ControlsHeight = true;
                    break;
                case "control-width":
                    line.ControlsWidth = true;
                    break;
                case "control-height":
                    line.ControlsHeight = true;
                    break;
                case "expand":
                    line.ExpandsWidth = line.ExpandsHeight = true;
                    break;
                case "expand-width":
                    line.ExpandsWidth = true;
                    break;
                case "expand-height":
                    line.ExpandsHeight = true;
                    break;
                default:
                    return false;
            }

            return true;
        }

        // Accepts exactly one number, so both "gap" and "gap 4 8" are faults in a row or column.
        float One() => numbers is [var one] ? one : throw element.Fault($"{word} needs a number");

        // One number counts for both axes: "gap 8" gives 8 and 8, while "cell 150 200" gives 150
        // and 200.
        Vector2 Pair() => numbers switch
        {
            [var both] => new Vector2(both),
            [var x, var y] => new Vector2(x, y),
            _ => throw element.Fault($"{word} needs one or two numbers"),
        };

        // Takes one more word from the queue, so it must run only for words that need a place. At
        // the end of the text, ReadPlace gets an empty string.
        Vector2 ReadPlace() => Placing.ReadPlace(element, words.TryDequeue(out var place) ? place : "").At;
    }
}
