/*
 * Builds a carousel above a long list, then drags, throws and jumps through them with a scripted
 * pointer. Both are made by the same helper and differ only in direction, size and source of rows.
 * After each movement the script waits for it to end and checks where the list stands, so a failed
 * check ends the demo with an exception.
 */
using System.Globalization;
using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;
using Kesh.Engine.Text;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Ui.Lists;
using static Kesh.Engine.Demos.DemoArt;

namespace Kesh.Engine.Demos;

/// <summary>Shows a list of ten thousand rows, and a carousel that always stops at a card.</summary>
public static class ListsDemo
{
    public static Demo Demo { get; } = new("lists", Use);

    private static async Task Use(ScriptedHand hand)
    {
        var canvas = UiRect.Create("Canvas", hand.Stage.Root).Node.Add(new Canvas()).Node;
        Box(canvas, "Back", Deep, null).Stretch();
        var carousel = MakeList(UiRect.Create("Carousel", canvas), new Rows(12, 420, Blue), isHorizontal: true);
        (carousel.AnchorMin, carousel.AnchorMax) = (new Vector2(0, 0.7f), Vector2.One);
        var rows = MakeList(UiRect.Create("Rows", canvas), new Rows(10_000, 96, Panel), isHorizontal: false);
        (rows.AnchorMin, rows.AnchorMax) = (Vector2.Zero, new Vector2(1, 0.7f));
        var (cards, list) = (carousel.Node.Get<ListView>()!, rows.Node.Get<ListView>()!);
        (cards.Snaps, cards.SnapWatchOffset) = (true, 0.5f);
        await hand.NextFrame();
        cards.Reload();
        list.Reload();

        // Stays -1 if the carousel never snaps, so the check below fails for that as well as for a
        // return to card 0.
        var rested = -1;
        cards.Snapped += row => rested = row;
        var middle = ScriptedHand.PlaceOf(carousel.Node);
        // Without a throw, the pointer rests for half a second before the release, so the carousel
        // has to find its card by snapping and not by momentum.
        await hand.Drag(middle, middle - new Vector2(hand.Stage.Size.X * 0.4f, 0));
        await hand.Wait(1);
        Demo.Expect(rested > 0, "a carousel that rests on a card further on");

        middle = ScriptedHand.PlaceOf(rows.Node);
        // Released while still moving, so that the list goes on rolling by itself.
        await hand.Drag(middle, middle + new Vector2(0, hand.Stage.Size.Y * 0.3f), throws: true);
        await hand.Wait(2);
        Demo.Expect(list.ShownCells[0].DataIndex > 3, "a list that rolled on");
        list.JumpToDataIndex(5000, 0.5f, 0.5f, seconds: 1);
        // Leaves 0.2 s after the jump of 1 s, so that the cells are checked at rest.
        await hand.Wait(1.2);
        Demo.Expect(list.ShownCells.Any(c => c.DataIndex == 5000), "row 5000 in sight");
    }

    /// <summary>
    /// Turns the rectangle into a scrolling list. The list isn't filled until Reload is called.
    /// </summary>
    private static UiRect MakeList(UiRect rect, Rows rows, bool isHorizontal)
    {
        rect.Stretch(20, 20, 20, 20);
        rect.Node.Add(new RectMask());
        rect.Node.Add(new ScrollArea { IsHorizontal = isHorizontal, IsVertical = !isHorizontal });
        rect.Node.Add(new ListView { Source = rows, Spacing = 14 });
        return rect;
    }

    private sealed class Rows(int count, float length, Rgba color) : IListSource
    {
        /// <summary>
        /// Builds the parts that are the same in each row. The text stays empty here, because it
        /// depends on the index.
        /// </summary>
        private readonly Template _template = new("Row", node =>
        {
            node.Add(new UiRect());
            node.Add(new Image { Color = color, Sprite = RoundBox });
            Write(UiRect.Create("Text", node).Stretch(24, 8, 24, 8), "", 36, TextAlign.Left).Color = Rgba.White;
            node.Add(new Button());
        });

        public int GetNumberOfCells(ListView list) => count;

        public float GetCellViewSize(ListView list, int dataIndex) => length;

        public ListCell GetCellView(ListView list, int dataIndex, int cellIndex)
        {
            var cell = list.GetCell(_template, "row");
            // Formats on the stack, so no string is made for a row that scrolls into view. Twelve
            // characters hold any int, and index 5000 shows as 5001.
            Span<char> number = stackalloc char[12];
            (dataIndex + 1).TryFormat(number, out var digits, provider: CultureInfo.InvariantCulture);
            cell.Node.GetInChildren<Label>()!.SetText(number[..digits]);
            return cell;
        }
    }
}
