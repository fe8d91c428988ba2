/*
 * Builds a page of controls on a stage and then plays a scripted hand against it, checking the
 * state after each group of gestures. The constructor stacks rows in a column and keeps the
 * controls that the script needs in fields, while the static helpers assemble each control from
 * boxes, labels and layouts. `Demo` joins the two: it builds a new page on the hand's stage and
 * awaits `Use`. The steps of `Use` depend on each other, since clicks add up over the whole run
 * and nothing is reset in between.
 */
using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Scenes;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Ui.Layout;
using static Kesh.Engine.Demos.DemoArt;

namespace Kesh.Engine.Demos;

/// <summary>Shows most controls of the engine on one screen and uses them.</summary>
public sealed class ControlsDemo
{
    private readonly Node _page;
    private readonly Label _count;
    private readonly Button _button;
    private readonly Toggle _toggle;
    private readonly Slider _slider;
    private readonly TextInput _input;
    private readonly Dropdown _dropdown;
    private readonly ScrollArea _scroll;
    private int _clicks;

    private ControlsDemo(Stage stage)
    {
        var canvas = UiRect.Create("Canvas", stage.Root).Node.Add(new Canvas()).Node;
        Box(canvas, "Back", Deep, null).Stretch();
        _page = UiRect.Create("Page", canvas).Stretch(40, 40, 40, 40).Node;
        _page.Add(new ColumnLayout { Spacing = 22, ControlsWidth = true, ExpandsWidth = true, Align = At.Top });
        Write(Row(_page, "Title", 80), "Every <color=#ffc83c>control</color> <size=70%>of the engine</size>", 52);

        var buttons = Line("Buttons", 96);
        _button = AddButton(buttons, "Button", "Press me", Blue);
        // `_count` is still null here. The lambda reads the field only when a click arrives, so it
        // must be assigned before then, as it is two lines below.
        _button.Clicked += () => _count!.Text = $"pressed {++_clicks}×";
        AddButton(buttons, "Off", "Switched off", Blue).Interactable = false;
        _count = Write(UiRect.Create("Count", buttons), "not yet pressed", 30);

        var choices = Line("Choices", 72);
        _toggle = AddToggle(choices);
        _slider = AddSlider(choices);
        _input = AddInput(Row(_page, "Input", 80));
        _dropdown = AddDropdown(Row(_page, "Dropdown", 80));
        AddPictures(Line("Pictures", 110));
        _scroll = AddScroll(Row(_page, "Scroll", 360));
    }

    public static Demo Demo { get; } = new("controls", async hand => await new ControlsDemo(hand.Stage).Use(hand));

    /// <summary>
    /// Finds nodes by the names and order that the constructor gives them, such as "Buttons/Off",
    /// so renaming or reordering them there can break the script.
    /// </summary>
    private async Task Use(ScriptedHand hand)
    {
        await hand.Wait(0.3);
        await hand.Click(_button.Node);
        await hand.Click(_page.Find("Buttons/Off")!);
        // The second click went to the button with `Interactable` off. Only `_button` has a
        // handler that counts, so the total must stay 1.
        Demo.Expect(_clicks == 1, "one click, on the button that is switched on");

        await hand.Click(_toggle.Node);
        Demo.Expect(_toggle.IsOn, "a toggle that is on");
        var handle = ScriptedHand.PlaceOf(_slider.Handle!.Node);
        await hand.Drag(handle, handle + new Vector2(60, 0));
        // The slider starts at 3, so only a drag that raised the value passes.
        Demo.Expect(_slider.Value > 3, "a slider that followed the finger");

        await hand.Click(_input.Node);
        // The text mixes Cyrillic letters with an unclosed tag, to show that `Text` returns
        // exactly what was typed. Its 8 characters stay below the `MaxLength` of 40.
        await hand.Type("Кеш <b>7");
        await hand.Strike(Key.Enter);
        Demo.Expect(_input.Text == "Кеш <b>7", "the typed text, tags and all");

        await hand.Click(_dropdown.Node);
        await hand.Wait(0.3);
        // The last child of the list is the row for "Adventure", the third option, hence the value
        // 2 below.
        await hand.Click(_dropdown.List!.Children[^1]);
        Demo.Expect(_dropdown.Value == 2 && !_dropdown.IsOpen, "the last choice and a closed list");

        var middle = ScriptedHand.PlaceOf(_scroll.Node);
        await hand.Drag(middle, middle + new Vector2(0, 120), throws: true);
        await hand.Wait(2);
        // The throw keeps the list moving after the drag, so the position is read only after a
        // wait. Resting at 0 would fail, as would a position of 0.9 or more.
        Demo.Expect(_scroll.Position.Y is > 0f and < 0.9f, "a list that rolled on and stopped inside");
        Demo.Expect(_clicks == 1, "no click from the drag");
    }

    /// <summary>
    /// The page's column controls the width of its rows but not their height, so `height` counts
    /// while 100 is just a starting width.
    /// </summary>
    private static UiRect Row(Node parent, string name, float height)
    {
        var rect = UiRect.Create(name, parent);
        rect.Size = new Vector2(100, height);
        return rect;
    }

    private static Button AddButton(Node parent, string name, string text, Rgba color)
    {
        var box = Box(parent, name, color, RoundBox);
        Write(UiRect.Create("Text", box.Node).Stretch(12, 8, 12, 8), text, 32);
        return box.Node.Add(new Button());
    }

    private static Toggle AddToggle(Node parent)
    {
        var box = Box(parent, "Toggle", Panel, RoundBox);
        // The mark covers 12 to 60 from the left edge. The text starts at 72, which leaves a gap
        // of 12.
        var mark = Box(box.Node, "Mark", Gold, Disc).Place(At.Left, new Vector2(48, 48), new Vector2(12, 0));
        Write(UiRect.Create("Text", box.Node).Stretch(72, 8, 12, 8), "Toggle", 30);
        return box.Node.Add(new Toggle { Mark = mark.Node });
    }

    private static Slider AddSlider(Node parent)
    {
        var area = UiRect.Create("Slider", parent);
        // The touch area lies on the outer node, so it also covers the margin around the thinner
        // track. That margin is 30 at the sides, enough for half of the 56 wide handle when it is
        // centred on an end of the track.
        area.Node.Add(new TouchArea());
        var track = Box(area.Node, "Track", Panel, RoundBox).Stretch(30, 16, 30, 16);
        var fill = Box(track.Node, "Fill", Blue, RoundBox).Stretch();
        var handle = Box(track.Node, "Handle", Rgba.White, Disc).Place(At.Center, new Vector2(56, 56));
        // Initializers run in the written order, so `Max` is already 10 when `Value` becomes 3.
        return area.Node.Add(new Slider { Max = 10, Value = 3, Fill = fill, Handle = handle });
    }

    private static TextInput AddInput(UiRect rect)
    {
        rect.Node.Add(new Image { Color = Panel, Sprite = RoundBox });
        var hint = Write(UiRect.Create("Hint", rect.Node).Stretch(20, 4, 20, 4), "Type your name", 34, TextAlign.Left);
        hint.Color = new Rgba(255, 255, 255, 110);
        // Has the same insets, size and alignment as the hint, so that typed text appears exactly
        // where the hint was.
        var text = UiRect.Create("Text", rect.Node).Stretch(20, 4, 20, 4).Node.Add(new Label
        {
            Style = new TextStyle { Size = 34, Align = TextAlign.Left },
        });
        return rect.Node.Add(new TextInput { Label = text, Hint = hint.Node, MaxLength = 40 });
    }

    private static Dropdown AddDropdown(UiRect rect)
    {
        rect.Node.Add(new Image { Color = Panel, Sprite = RoundBox });
        var caption = Write(UiRect.Create("Text", rect.Node).Stretch(20, 4, 20, 4), "", 34, TextAlign.Left);
        // The list hangs below the field: its top pivot sits on the field's bottom edge, 6 lower.
        // The anchors span the field's width, and `ContentFit` takes the height from the rows.
        var list = Box(rect.Node, "List", new Rgba(76, 84, 130), RoundBox);
        (list.AnchorMin, list.AnchorMax, list.Pivot) = (At.BottomLeft, At.BottomRight, At.Top);
        (list.AnchoredPosition, list.RelativeSize) = (new Vector2(0, -6), Vector2.Zero);
        list.Node.Add(new ColumnLayout { Padding = new Padding(8), ControlsWidth = true, ExpandsWidth = true });
        list.Node.Add(new ContentFit { Height = true });
        // Describes how to fill one row's node. Unlike the nodes from `UiRect.Create`, it gets its
        // `UiRect` here.
        var row = new Template("Row", node =>
        {
            node.Add(new UiRect()).Size = new Vector2(100, 64);
            node.Add(new Image { Color = Rgba.Clear });
            Write(UiRect.Create("Text", node).Stretch(16, 4, 16, 4), "", 32, TextAlign.Left);
            node.Add(new Button());
        });
        var dropdown = rect.Node.Add(new Dropdown { Caption = caption, List = list.Node, Row = row });
        // Comes after the initializer, so caption, list and row template are already set when the
        // options arrive.
        dropdown.SetOptions(["Duel", "Two against two", "Adventure"]);
        return dropdown;
    }

    private static void AddPictures(Node parent)
    {
        var filled = Picture("Filled", Gold);
        (filled.FillAmount, filled.KeepsAspect) = (0.4f, true);
        Picture("Tiles", Blue).Mode = ImageMode.Tiled;
        var faded = Picture("Faded", Gold);
        (faded.FillPhase, faded.FillColor, faded.Opacity, faded.KeepsAspect) = (0.5f, Blue, 0.6f, true);

        // Relies on `Box` putting an `Image` on the node it creates.
        Image Picture(string name, Rgba color) => Box(parent, name, color, Disc).Node.Get<Image>()!;
    }

    /// <summary>
    /// The outer rect is the masked window, and `content` is the part that moves. Content is pinned
    /// to the window's top edge at full width and grows downwards with its cards. At the top, 14 +
    /// 2 × (130 + 12) = 298 of the 360 go to two lines of cards, so the third is cut off.
    /// </summary>
    private static ScrollArea AddScroll(UiRect rect)
    {
        rect.Node.Add(new Image { Color = Panel });
        rect.Node.Add(new RectMask());
        var content = UiRect.Create("Content", rect.Node);
        (content.AnchorMin, content.AnchorMax, content.Pivot) = (At.TopLeft, At.TopRight, At.Top);
        content.RelativeSize = Vector2.Zero;
        content.Node.Add(new GridLayout
        {
            Cell = new Vector2(150, 130), Spacing = new Vector2(12, 12), Padding = new Padding(14), Align = At.Top, CentersLastLine = true,
        });
        content.Node.Add(new ContentFit { Height = true });
        for (var i = 1; i <= 30; i++)
        {
            // The casts to byte would wrap outside 0 to 255. With 30 cards, red ends at 210 and
            // blue at 90; red would overflow from card 40 on.
            AddButton(content.Node, "Card", i.ToString(), new Rgba((byte)(60 + (i * 5)), 110, (byte)(210 - (i * 4))));
        }

        return rect.Node.Add(new ScrollArea { Content = content });
    }

    /// <summary>
    /// Adds a row to the page whose children stand side by side and share its width. Needs `_page`
    /// to be set already.
    /// </summary>
    private Node Line(string name, float height)
    {
        var rect = Row(_page, name, height);
        rect.Node.Add(new RowLayout
        {
            Spacing = 20, ControlsWidth = true, ControlsHeight = true, ExpandsWidth = true, ExpandsHeight = true,
        });
        return rect.Node;
    }
}
