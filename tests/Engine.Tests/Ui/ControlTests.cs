/*
 * Plays a user's input against real controls on a stage and checks their values, events, looks and
 * drawn vertices. A test builds its controls with Picture or UiRect.Create under Canvas, lets Run
 * carry out the actions that Hand describes, and then reads the result. Where no input is needed,
 * Loop.Step advances a frame directly; changes to layout, focus and drawing are generally read
 * after such a frame. Y grows upwards, so a scroll position of 1 is the top of the content.
 */
using System.Numerics;
using Kesh.Engine.Demos;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Text;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Ui.Layout;
using Kesh.Testing;

namespace Kesh.Engine.Tests.Ui;

public class ControlTests : UiFixture
{
    /// <summary>
    /// Passing names instead of the demos themselves lets the test results show which scene failed.
    /// </summary>
    public static TheoryData<string> Demos => [.. Demo.All.Select(d => d.Name)];

    [Theory]
    [MemberData(nameof(Demos))]
    public void Every_demo_scene_runs_without_a_window(string name) => Demo.Find(name)!.Run(Stage);

    [Fact]
    public void A_screen_at_rest_needs_no_memory_layout_or_drawing()
    {
        // The scene gets a second to finish its first layout and any opening movement, since the
        // counts below must not change any more.
        Demo.Find("controls")!.Run(Stage);
        Run(Hand.Wait(1));
        var (layouts, drawn) = (Stage.Layout.RebuildCount, Stage.DrawnCount);
        Assert.Equal(0, Allocations.OfSteady(() =>
        {
            for (var i = 0; i < 100; i++)
            {
                Loop.Step(1.0 / 60.0);
            }
        }));
        // Equal counts show that the 100 frames caused neither a new layout nor a new drawing.
        Assert.Equal((layouts, drawn), (Stage.Layout.RebuildCount, Stage.DrawnCount));
    }

    [Fact]
    public void The_right_letters_are_shown_in_the_frame_in_which_their_page_is_cleared()
    {
        // The space for glyphs is kept small so that the 23 letters typed below overfill it and
        // force the page to be cleared.
        var glyphs = new GlyphAtlas(new PageSpace(128, 128).Take(100, 100));
        Stage.Typesetter = new Typesetter(FontLibrary.Packaged, glyphs, static _ => null);
        // This text never changes, yet its glyphs also lose their places when the page is cleared,
        // so it has to be drawn anew in that same frame.
        UiRect.Create("stays", Canvas).Place(At.BottomLeft, new Vector2(200, 50)).Node.Add(new Label { Text = "abc" });
        var other = UiRect.Create("changes", Canvas).Place(At.TopLeft, new Vector2(200, 50)).Node.Add(new Label());
        Loop.Step(1.0 / 60.0);
        var generation = glyphs.Generation;
        for (var letter = 'd'; letter <= 'z'; letter++)
        {
            other.Text = letter.ToString();
            Loop.Step(1.0 / 60.0);
            // The vertices of the normal frame are compared with those of a forced redraw. A label
            // that still pointed to old places on the page would differ here.
            var shown = Stage.DrawList.Vertices.ToArray();
            Stage.MarkChanged();
            Loop.Step(1.0 / 60.0);
            Assert.Equal(shown, Stage.DrawList.Vertices.ToArray());
        }

        // Without a cleared page the loop would have proved nothing.
        Assert.True(glyphs.Generation > generation);
    }

    [Fact]
    public void A_text_moves_smoothly_and_is_aligned_to_pixels_when_it_stops()
    {
        var node = UiRect.Create("text", Canvas).Place(At.BottomLeft, new Vector2(200, 50)).Node;
        node.Add(new Label { Text = "abc" });
        Loop.Step(1.0 / 60.0);
        var places = new List<float>();
        for (var i = 0; i < 10; i++)
        {
            // The step is a fraction of a pixel on purpose: if the text were aligned while moving,
            // the places would differ by 0 or 1 instead of 0.3.
            node.LocalPosition += new Vector2(0.3f, 0f);
            Loop.Step(1.0 / 60.0);
            places.Add(Stage.DrawList.Vertices[0].Position.X);
        }

        Assert.All(places.Zip(places.Skip(1)), step => Assert.Equal(0.3f, step.Second - step.First, 3));
        // A frame without movement lets the text settle on whole pixels.
        Loop.Step(1.0 / 60.0);

        // Each pixel of the texture page has to cover exactly one pixel of the window.
        var corner = Stage.DrawList.Vertices[0];
        // Uv.X times the page width is the pixel column in the texture. If the distance between it
        // and the column in the window is a whole number, the letters are not blurred by lying
        // between pixels.
        var distance = corner.Position.X - (corner.Uv.X * Stage.DrawList.Items[0].Page!.Width);
        Assert.Equal(MathF.Round(distance), distance, 3);
    }

    [Fact]
    public void A_button_can_be_disabled_itself_or_by_a_group_around_it()
    {
        // The button lies inside the group, so the group's setting must reach it although its own
        // Interactable stays true.
        var group = Picture(Canvas, "group", 0, 0).Add(new AlphaGroup());
        var button = Picture(group.Node, "button", 0, 0).Add(new Button());
        var clicks = 0;
        button.Clicked += () => clicks++;
        Run(Hand.Click(button.Node));
        group.Interactable = false;
        Run(Hand.Click(button.Node));
        // The group is switched on again first, so that the last click fails because of the button
        // alone. Of the three clicks, the first one counts.
        group.Interactable = true;
        button.Interactable = false;
        Run(Hand.Click(button.Node));
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void A_button_shows_another_picture_while_it_is_disabled()
    {
        var (own, off, other) = (Sprite("own"), Sprite("off"), Sprite("other"));
        var image = Picture(Canvas, "button", 0, 0).Get<Image>()!;
        image.Sprite = own;
        var button = image.Node.Add(new Button { OffPicture = off });
        button.Interactable = false;
        // A button with its own picture for the disabled state is not dimmed as well, so the tint
        // stays white.
        Assert.Equal((off, Rgba.White), (image.Sprite, image.Tint));
        button.Interactable = true;
        Assert.Equal(own, image.Sprite);
        button.Interactable = false;
        // A picture set while the button is disabled must survive enabling. Putting back the
        // remembered one without a check would overwrite it with "own".
        image.Sprite = other;
        button.Interactable = true;
        Assert.Equal(other, image.Sprite);

        static Sprite Sprite(string name) => new() { Name = name, Size = Vector2.One, Page = new TexturePage(1, 1) };
    }

    [Fact]
    public void A_slider_stays_within_its_limits_and_on_whole_numbers()
    {
        // The whole numbers from 2 to 10 are spread over a width of 400, so one unit takes 50
        // pixels.
        var slider = Picture(Canvas, "slider", 0, 0, 400, 50).Add(new Slider { Min = 2, Max = 10, IsWhole = true });
        slider.Fill = Picture(slider.Node, "fill", 0, 0).Rect!.Stretch();
        var told = new List<float>();
        slider.Changed += told.Add;
        // 4.4 is rounded to 4 and reported. Setting 4 again changes nothing and stays silent, 99
        // is reported as 10, and SetWithoutNotify reports nothing, which leaves 4 and 10 in the
        // list.
        slider.Value = 4.4f;
        slider.Value = 4;
        slider.Value = 99;
        slider.SetWithoutNotify(6);
        Assert.Equal([4, 10], told);
        // The value 6 is halfway from 2 to 10, hence half of 400.
        Assert.Equal(200, slider.Fill.Size.X);
        // NaN passes through ordinary comparisons unnoticed, so it must be turned into the minimum
        // explicitly.
        slider.Value = float.NaN;
        Assert.Equal(2, slider.Value);
        // Letting go at 305 gives 2 + 305 / 400 × 8 = 8.1, rounded to 8.
        Run(Hand.Drag(new Vector2(10, 25), new Vector2(305, 25)));
        Assert.Equal(8, slider.Value);
        // Lowering the maximum pulls the present value down with it.
        slider.Max = 5;
        Assert.Equal(5, slider.Value);
        (slider.Min, slider.Max) = (0, 0);
        // With equal limits the share would be 0 / 0, so it has to be defined as 0.
        Assert.Equal(0, slider.Share);
    }

    [Fact]
    public void Text_can_be_typed_selected_copied_and_pasted()
    {
        var input = Picture(Canvas, "input", 0, 0, 300, 60).Add(new TextInput { MaxLength = 8 });
        input.Label = UiRect.Create("text", input.Node).Stretch().Node.Add(new Label { Style = new TextStyle { Align = TextAlign.Left } });
        var (submitted, ended) = ("", 0);
        input.Submitted += text => submitted = text;
        input.Ended += _ => ended++;
        // Nothing has the focus yet, so this text must not arrive in the field.
        Run(Hand.Type("lost"));
        Run(Hand.Click(input.Node));
        // The emoji is two chars in a .NET string. Left puts the caret before the d, and a single
        // Backspace has to remove both halves, leaving "abcd".
        Run(Hand.Type("abc😀d"));
        Run(Hand.Strike(Key.Left));
        Run(Hand.Strike(Key.Backspace));
        Assert.Equal("abcd", input.Text);
        Run(Hand.Strike(Key.Home));
        // Two steps to the right with Shift select "ab", which the cut then moves to the
        // clipboard.
        Run(Hand.Strike(Key.Right, Key.LeftShift));
        Run(Hand.Strike(Key.Right, Key.LeftShift));
        Run(Hand.Strike(Key.X, Key.LeftControl));
        Assert.Equal(("cd", "ab"), (input.Text, Stage.Clipboard.Text));
        // Pasting drops the line break and stops at MaxLength: "cd" leaves room for six
        // characters, so 7, 8 and 9 are lost.
        Stage.Clipboard.Text = "12\n3456789";
        Run(Hand.Strike(Key.End));
        Run(Hand.Strike(Key.V, Key.LeftControl));
        Assert.Equal("cd123456", input.Text);

        // Keyboards with Cyrillic letters also send a letter for a shortcut. Others type letters with the right Alt
        // key, which may be reported together with Control.
        input.Text = "";
        TypeHolding('м', Key.LeftControl);
        TypeHolding('@', Key.LeftControl, Key.RightAlt);
        Assert.Equal("@", input.Text);
        input.Text = "cd123456";
        // Enter submits the text, ends the typing and gives up the focus. A later click beside the
        // field ends it a second time.
        Run(Hand.Strike(Key.Enter));
        Assert.Equal(("cd123456", 1, false), (submitted, ended, input.IsFocused));
        Run(Hand.Click(input.Node));
        Run(Hand.Click(new Vector2(600, 600)));
        Assert.Equal(2, ended);

        // Sends raw events, because the letter has to arrive while the keys are down. They are
        // released afterwards so that they don't affect the next call.
        void TypeHolding(char letter, params Key[] held)
        {
            Array.ForEach(held, key => Stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)key)));
            Stage.Send(new InputEvent(InputKind.Text, Key: letter));
            Array.ForEach(held, key => Stage.Send(new InputEvent(InputKind.KeyUp, Key: (int)key)));
            Loop.Step(1.0 / 60.0);
        }
    }

    [Theory]
    [InlineData("x", "x")]
    [InlineData("Backspace", "")]
    [InlineData("Delete", "")]
    [InlineData("V", "new")]
    [InlineData("Left x", "xold")]
    [InlineData("Right x", "oldx")]
    [InlineData("Home x", "xold")]
    [InlineData("End x", "oldx")]
    [InlineData("click x", "oldx")]
    [InlineData("x y Escape", "old")]
    [InlineData("x Enter Escape", "x")]
    public void Keys_and_clicks_treat_a_selected_text_as_a_whole(string steps, string left)
    {
        // The field is 300 wide and its text is aligned left, so the click at x = 290 lands behind
        // "old" and puts the caret at the end.
        var input = Picture(Canvas, "input", 0, 0, 300, 60).Add(new TextInput());
        input.Label = UiRect.Create("text", input.Node).Stretch().Node.Add(new Label { Style = new TextStyle { Align = TextAlign.Left } });
        input.Text = "old";
        // Starts with the text already in the field and is updated by the event alone, so the
        // final check also proves that the last change was reported, including the one made by
        // Escape.
        var changed = "old";
        input.Changed += text => changed = text;
        input.Activate();
        input.SelectAll();
        Stage.Clipboard.Text = "new";
        foreach (var step in steps.Split(' '))
        {
            // The arm for "V" must come before the one for single characters, or the letter would
            // be typed instead of pasted. Longer words are names of keys. In "x y Escape" the x
            // replaces "old", y makes it "xy", and Escape brings back "old"; after Enter there is
            // nothing left to take back.
            Run(step switch
            {
                "click" => Hand.Click(new Vector2(290, 30)),
                "V" => Hand.Strike(Key.V, Key.LeftCommand),
                { Length: 1 } => Hand.Type(step),
                _ => Hand.Strike(Enum.Parse<Key>(step)),
            });
        }

        Assert.Equal((left, left), (input.Text, changed));
    }

    [Fact]
    public void Pasting_nothing_keeps_the_selected_text()
    {
        // The field takes ASCII letters alone, so nothing of the pasted "12" remains. The
        // selection may be deleted only once it is known that something replaces it.
        var input = Picture(Canvas, "input", 0, 0, 300, 60).Add(new TextInput { Takes = char.IsAsciiLetter });
        input.Label = UiRect.Create("text", input.Node).Stretch().Node.Add(new Label());
        input.Text = "old";
        input.Activate();
        Stage.Clipboard.Text = "12";
        Run(Hand.Strike(Key.A, Key.LeftControl));
        Run(Hand.Strike(Key.V, Key.LeftControl));
        Assert.Equal("old", input.Text);
    }

    [Fact]
    public void A_button_lights_up_under_the_mouse()
    {
        var picture = Stage.Art.Find("ui/button-green");
        var button = Picture(Canvas, "button", 0, 0);
        button.Get<Image>()!.Sprite = picture;
        button.Add(new Button());
        // The first place is on the picture and the second beside it. No button is pressed, so the
        // light comes from hovering alone.
        Run(Hand.MoveTo(new Vector2(50, 50)));
        Assert.True(button.Get<Image>()!.FillPhase > 0);
        Run(Hand.MoveTo(new Vector2(500, 50)));
        Assert.Equal(0, button.Get<Image>()!.FillPhase);
    }

    /// <summary>
    /// The flag tells whether the control keeps its pressed look while the pointer is beside it.
    /// The getter builds new controls at each call, as a test attaches the one it gets to a node.
    /// </summary>
    public static TheoryData<Control, bool> PressedControls => new()
    {
        { new Button(), false }, { new Toggle(), false }, { new Dropdown(), false }, { new Slider(), true }, { new TextInput(), true },
    };

    /// <summary>A release beside a slider still has an effect, because the player has dragged it there.</summary>
    [Theory]
    [MemberData(nameof(PressedControls))]
    public void A_control_looks_pressed_beside_it_only_if_a_release_has_an_effect_there(Control control, bool staysPressed)
    {
        var face = Picture(Canvas, "control", 0, 0).Get<Image>()!;
        face.Node.Add(control);
        // The picture ends between 95 and 102, so a move of 7 pixels leaves it and another one
        // returns.
        Run(Hand.Press(new Vector2(95, 50)));
        var pressed = face.Tint;
        Assert.NotEqual(Rgba.White, pressed);
        Run(Hand.MoveTo(new Vector2(102, 50)));
        Assert.Equal(staysPressed ? pressed : Rgba.White, face.Tint);
        Run(Hand.MoveTo(new Vector2(95, 50)));
        Assert.Equal(pressed, face.Tint);
        // The cover comes to lie in front while the pointer rests. A button must lose its pressed
        // look without any movement, whereas a slider keeps it until the release.
        Picture(Canvas, "cover", 0, 0);
        Run(Hand.Wait(0.2));
        Assert.Equal(staysPressed ? pressed : Rgba.White, face.Tint);
        Run(Hand.Release(new Vector2(95, 50)));
        Assert.Equal(Rgba.White, face.Tint);
    }

    [Fact]
    public void A_scrollbar_shows_the_place_and_moves_the_content()
    {
        // A third of the content is visible, so the thumb takes 100 of the track's 300 pixels and
        // can travel the other 200.
        var area = Picture(Canvas, "area", 0, 0, 300, 300).Add(new ScrollArea());
        area.Content = Picture(area.Node, "content", 0, 0, 300, 900).Rect;
        area.Position = Vector2.One;
        var track = Picture(area.Node, "track", 280, 0, 20, 300);
        var thumb = UiRect.Create("thumb", track).Stretch();
        track.Add(new ScrollBar(area, thumb));
        Loop.Step(0.1);
        Near(new Vector2(200, 300), thumb.WorldBox);
        // Dragging down by 100 of those 200 pixels moves the position from 1 to 0.5.
        Run(Hand.Drag(new Vector2(290, 250), new Vector2(290, 150)));
        Loop.Step(0.1);
        Near(new Vector2(100, 200), thumb.WorldBox);
        Assert.Equal(0.5f, area.Position.Y, 2);

        // A window closes while the player drags.
        Run(Hand.Press(new Vector2(290, 150)));
        Run(Hand.MoveTo(new Vector2(290, 170)));
        var left = area.Position;
        // Hiding the area must end the drag. Otherwise the movement to 250, or a drag still held
        // when the area returns, would change the position.
        area.Node.ActiveSelf = false;
        Run(Hand.MoveTo(new Vector2(290, 250)));
        Run(Hand.Release(new Vector2(290, 250)));
        area.Node.ActiveSelf = true;
        Assert.Equal(left, area.Position);

        // The content is now lower than the area, so there is nothing to scroll and the bar
        // becomes invisible.
        area.Content!.Size = new Vector2(300, 200);
        Loop.Step(0.1);
        Assert.Equal(0, track.Get<AlphaGroup>()!.Alpha);

        // Puts the lower and upper edge into one vector, so that a single distance below 1 checks
        // both.
        static void Near(Vector2 ends, Box box) =>
            Assert.True((new Vector2(box.Min.Y, box.Max.Y) - ends).Length() < 1f, $"{box} should reach from {ends.X} to {ends.Y}");
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_text_field_that_is_covered_or_disabled_takes_no_more_keys(bool isCovered)
    {
        var input = Picture(Canvas, "input", 0, 0, 300, 60).Add(new TextInput());
        input.Label = UiRect.Create("text", input.Node).Stretch().Node.Add(new Label());
        Run(Hand.Click(input.Node));
        Run(Hand.Type("a"));
        if (isCovered)
        {
            // This picture lies in front of the field and covers it completely, as a window opened
            // over it would.
            Picture(Canvas, "popup", 0, 0, 750, 1334);
        }
        else
        {
            Canvas.Add(new AlphaGroup { Interactable = false });
        }

        // The field needs a frame to notice that it can't be reached any more; no click tells it
        // to give up the focus.
        Loop.Step(1.0 / 60.0);
        Run(Hand.Type("b"));
        Assert.Equal(("a", false), (input.Text, input.IsFocused));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_Enter_key_ends_the_typing_unless_the_text_has_to_be_corrected(bool isWrong)
    {
        var input = Picture(Canvas, "input", 0, 0, 300, 60).Add(new TextInput());
        input.Label = UiRect.Create("text", input.Node).Stretch().Node.Add(new Label());
        // The handler runs while Enter is being handled, so the focus it asks for has to outlast
        // the end of the typing that the same key causes.
        input.Submitted += _ =>
        {
            if (isWrong)
            {
                input.Activate();
            }
        };
        Run(Hand.Click(input.Node));
        Run(Hand.Strike(Key.Enter));
        Assert.Equal(isWrong, input.IsFocused);
    }

    [Fact]
    public void Content_dragged_too_far_springs_back_and_thrown_content_rolls_on()
    {
        var area = Picture(Canvas, "area", 0, 0, 300, 300).Add(new ScrollArea());
        // The content is 2700 pixels higher than the area, so one pixel of scrolling is 1 / 2700
        // of the position.
        area.Content = Picture(area.Node, "content", 0, 0, 300, 3000).Rect;
        area.Position = Vector2.One;
        // A pull of 200 pixels beyond the top would be 0.074 if the content followed fully. The
        // upper limit of 1.06 shows that it resists.
        Run(Hand.Press(new Vector2(100, 250)));
        Run(Hand.MoveTo(new Vector2(100, 50)));
        Assert.InRange(area.Position.Y, 1.01f, 1.06f);
        Run(Hand.Release(new Vector2(100, 50)));
        Run(Hand.Wait(2));
        Assert.Equal(1f, area.Position.Y, 4);

        Run(Hand.Drag(new Vector2(100, 50), new Vector2(100, 250), throws: true));
        // Read at the release, so what is measured afterwards is the rolling alone. It must cover
        // more than 0.02, or 54 pixels.
        var thrown = area.Position.Y;
        Run(Hand.Wait(4));
        Assert.True(area.Position.Y < thrown - 0.02f);
        var rest = area.Position.Y;
        Run(Hand.TurnWheel(new Vector2(100, 100), 1));
        // Right after the turn of the wheel the content has gone at most 60 % of the way; it
        // glides to the full distance within the next half second.
        Assert.InRange(area.Position.Y, rest + 0.001f, rest + (area.Sensitivity / 2700f * 0.6f));
        Run(Hand.Wait(0.5));
        Assert.Equal(rest + (area.Sensitivity / 2700f), area.Position.Y, 3);

        // Content lower than its area can't scroll and must rest against the upper edge, at 300.
        area.Content!.Size = new Vector2(300, 200);
        Assert.Equal(300, area.Content.WorldBox.Max.Y, 2);
        var drawn = Stage.DrawnCount;
        Run(Hand.Wait(1));
        Assert.True(Stage.DrawnCount <= drawn + 1, "A resting area draws nothing new.");
    }

    [Fact]
    public void Content_stays_in_its_area_if_the_window_gets_another_shape_during_a_drag()
    {
        var area = UiRect.Create("area", Canvas).Stretch(left: 50f).Node.Add(new ScrollArea());
        // Anchored to both upper corners with a relative width of 0, the content is always as wide
        // as the area, so a sideways drag must have no lasting effect.
        area.Content = UiRect.Create("content", area.Node);
        (area.Content.AnchorMin, area.Content.AnchorMax, area.Content.Pivot) = (At.TopLeft, At.TopRight, At.TopLeft);
        area.Content.RelativeSize = new Vector2(0f, 5000f);
        area.Offset = new Vector2(0f, 1000f);
        Run(Hand.Press(new Vector2(300, 300)));
        Run(Hand.MoveTo(new Vector2(300, 340)));
        Assert.Equal(1040f, area.Offset.Y, 1f);

        // Canvas units are now smaller.
        Stage.Size = new Vector2(1334, 667);
        Run(Hand.MoveTo(new Vector2(310, 350)));
        Assert.Equal(1060f, area.Offset.Y, 1f);
        // The pointer rests before the release so that the drag doesn't turn into a throw.
        Run(Hand.Wait(0.5));
        Run(Hand.Release(new Vector2(310, 350)));
        Run(Hand.Wait(1));
        Assert.Equal(0f, area.Offset.X, 1f);
        Assert.Equal(1060f, area.Offset.Y, 1f);
    }

    [Theory]
    [InlineData(0f)]
    [InlineData(3666f)]
    public void A_scrolled_area_has_no_gap_after_it_became_larger(float offset)
    {
        var area = UiRect.Create("area", Canvas).Stretch().Node.Add(new ScrollArea());
        // With a height of 1334 the greatest offset is 5000 - 1334 = 3666, which is the second
        // case.
        area.Content = UiRect.Create("content", area.Node).Place(At.Top, new Vector2(750, 5000));
        area.Offset = new Vector2(0f, offset);
        Loop.Step(0.1);
        // The greatest offset falls to 3500 here. An offset left at 3666 would show a gap of 166
        // below the content and put the position outside 0 to 1.
        Stage.Size = new Vector2(750, 1500);
        Run(Hand.Wait(1));
        Assert.InRange(area.Position.Y, 0f, 1f);
    }

    [Theory]
    [InlineData(ImageMode.Plain, 1f, 100 * 60)]
    [InlineData(ImageMode.Tiled, 1f, 100 * 60)]
    [InlineData(ImageMode.Plain, 0.25f, 100 * 15)]
    [InlineData(ImageMode.Plain, 0f, 0)]
    public void Pictures_cover_their_rectangle(ImageMode mode, float amount, float area)
    {
        // Each case runs without and with borders, as a picture with borders is put together from
        // several pieces. Together they must cover the same area.
        foreach (var border in (Vector4[])[Vector4.Zero, new Vector4(8, 8, 8, 8)])
        {
            var image = Picture(Canvas, "image", 0, 0, 100, 60).Get<Image>()!;
            // Tiles of 32 fit neither into 100 nor into 60, so the last ones have to be cut
            // instead of sticking out.
            image.Sprite = new Sprite { Name = "s", Page = new TexturePage(8, 8), Size = new Vector2(32, 32), Border = border };
            (image.Mode, image.FillAmount) = (mode, amount);
            Loop.Step(0.1);
            Assert.Equal(area, Area(), 1);
            // Area adds up everything drawn, so this picture has to go before the next one is
            // measured.
            image.Node.DestroyNow();
        }
    }

    [Fact]
    public void A_row_makes_room_for_its_texts()
    {
        var row = UiRect.Create("row", Canvas).Place(At.TopLeft, new Vector2(700, 50));
        row.Node.Add(new RowLayout { ControlsWidth = true, ControlsHeight = true });
        var (first, second) = (UiRect.Create("1", row.Node).Node.Add(new Label()), UiRect.Create("2", row.Node).Node.Add(new Label()));
        (first.Text, second.Text) = ("5", "x");
        Loop.Step(0.1);
        // The row starts at x = 0 without spacing, so the left edge of the second text equals the
        // width of the first.
        var before = second.Node.Rect!.WorldBox.Min.X;
        Assert.Equal(before, first.Node.Rect!.PreferredSize.X, 2);
        first.SetText("500");
        Loop.Step(0.1);
        Assert.Equal("500", first.Text);
        // Three digits take about three times the room of one, so the second text must move to
        // more than twice its place.
        Assert.True(second.Node.Rect!.WorldBox.Min.X > before * 2f);
    }

    /// <summary>Returns the area of everything that is drawn, in square pixels.</summary>
    private float Area()
    {
        var sum = 0f;
        var v = Stage.DrawList.Vertices;
        // Four vertices in a row form a quadrilateral, which is split along the diagonal from the
        // first to the third. A rectangle of 100 × 60 gives 3000 + 3000. Overlapping pieces count
        // twice and would raise the sum.
        for (var i = 0; i < v.Length; i += 4)
        {
            sum += Triangle(v[i].Position, v[i + 1].Position, v[i + 2].Position) + Triangle(v[i].Position, v[i + 2].Position, v[i + 3].Position);
        }

        return sum;

        // Half the absolute cross product of two sides; it doesn't depend on the direction in
        // which the corners run.
        static float Triangle(Vector2 a, Vector2 b, Vector2 c) => Math.Abs(((b.X - a.X) * (c.Y - a.Y)) - ((c.X - a.X) * (b.Y - a.Y))) / 2f;
    }
}
