/*
 * Checks how a text field reacts to shortcuts, word jumps, clicks and drags. The constructor puts
 * the field on the fixture's canvas, and the tests then drive it through the stage's input events
 * or the scripted hand, whose steps Run plays frame by frame. AssertKeys turns a written list of
 * strokes into key presses, while PlaceOf turns a part of the text into a point to click. Tests
 * that click let a frame pass after setting the text, before PlaceOf measures the label's placed
 * letters.
 */
using System.Numerics;
using Kesh.Engine.Input;
using Kesh.Engine.Text;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Engine.Tests.Ui;

/// <summary>
/// Plays keys and clicks in a text field. To see where the caret is and what is selected, each test types a "|" at the
/// end, which replaces the selection.
/// </summary>
public class TypingTests : UiFixture
{
    private readonly TextInput _input;

    public TypingTests()
    {
        _input = Picture(Canvas, "input", 0, 0, 700, 60).Add(new TextInput());
        _input.Label = UiRect.Create("text", _input.Node).Stretch().Node.Add(new Label { Style = new TextStyle { Align = TextAlign.Left } });
    }

    /// <summary>On Windows, the right Alt key is reported together with the left Control key.</summary>
    [Theory]
    [InlineData(Key.LeftControl, Key.RightAlt)]
    [InlineData(Key.LeftControl, Key.LeftAlt)]
    [InlineData(Key.RightAlt)]
    public void Letters_typed_with_the_right_Alt_key_are_not_shortcuts(params Key[] held)
    {
        (_input.Text, Stage.Clipboard.Text) = ("Ania", "old");
        // Activating the field without a click puts the caret at the end of the text, so the typed
        // letters follow "Ania".
        _input.Activate();
        Array.ForEach(held, key => Stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)key)));
        // As shortcuts, these keys would select everything, copy, cut and paste, which would
        // change the text or the clipboard. Each key is sent as a press, its letter and a release,
        // and only the letter may have an effect.
        foreach (var (key, letter) in ((Key, char)[])[(Key.A, 'ą'), (Key.C, 'ć'), (Key.X, 'ź'), (Key.V, '„')])
        {
            Stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)key));
            Stage.Send(new InputEvent(InputKind.Text, Key: letter));
            Stage.Send(new InputEvent(InputKind.KeyUp, Key: (int)key));
        }

        Loop.Step(1.0 / 60.0);
        Assert.Equal(("Aniaąćź„", "old"), (_input.Text, Stage.Clipboard.Text));
    }

    /// <summary>
    /// Words are runs of letters, digits and underscores, with the apostrophe in O'Neill inside,
    /// and punctuation is a run of its own. Both directions stop at the start of a run and skip
    /// spaces, so "one, two" has stops before "one", the comma and "two". A selection is deleted
    /// alone, even with Control, and a jump starts from the caret's end of it. An emoji built from
    /// several code points counts as one letter.
    /// </summary>
    [Theory]
    [InlineData("one, two  three", "Ctrl+Left", "one, two  |three")]
    [InlineData("one, two  three", "Left Ctrl+Left Ctrl+Left", "one, |two  three")]
    [InlineData("one, two  three", "Ctrl+Left Ctrl+Left Ctrl+Left", "one|, two  three")]
    [InlineData("one, two  three", "Home Ctrl+Right", "one|, two  three")]
    [InlineData("one, two  three", "Home Right Ctrl+Right Ctrl+Right Ctrl+Right", "one, two  |three")]
    [InlineData("one two", "Home Ctrl+Right Ctrl+Right Ctrl+Right", "one two|")]
    [InlineData("one two three", "Ctrl+Left Ctrl+Shift+Left", "one |three")]
    [InlineData("one two three", "Home Ctrl+Shift+Right Ctrl+Shift+Right", "|three")]
    [InlineData("one two three", "Shift+Home Ctrl+Right", "one |two three")]
    [InlineData("one two three", "Ctrl+Left Ctrl+Backspace", "one |three")]
    [InlineData("one two three", "Left Left Ctrl+Backspace", "one two |ee")]
    [InlineData("one two three", "Home Ctrl+Delete", "|two three")]
    [InlineData("one two three", "Shift+Left Ctrl+Backspace", "one two thre|")]
    [InlineData("Łucja_2 Ёжик O'Neill", "Ctrl+Backspace Ctrl+Left", "Łucja_2 |Ёжик ")]
    [InlineData("Łucja_2 Ёжик O'Neill", "Ctrl+Left Ctrl+Backspace Ctrl+Backspace", "|O'Neill")]
    [InlineData("a👍🏽👨‍👩‍👧b", "Left Left", "a👍🏽|👨‍👩‍👧b")]
    [InlineData("a👍🏽👨‍👩‍👧b", "Home Right Right", "a👍🏽|👨‍👩‍👧b")]
    [InlineData("a👍🏽👨‍👩‍👧b", "Left Backspace", "a👍🏽|b")]
    [InlineData("a👍🏽👨‍👩‍👧b", "Home Right Delete", "a|👨‍👩‍👧b")]
    public void Keys_go_by_letters_or_with_Control_by_words(string text, string keys, string left) => AssertKeys(text, keys, left);

    /// <summary>
    /// Alt goes by words and Command to the ends of the line, but the right Alt key does neither:
    /// with Backspace it deletes one letter, leaving "one tw".
    /// </summary>
    [Theory]
    [InlineData("Alt+Left", "one |two")]
    [InlineData("Alt+Backspace", "one |")]
    [InlineData("Home Alt+Delete", "|two")]
    [InlineData("Cmd+Left", "|one two")]
    [InlineData("Home Cmd+Right", "one two|")]
    [InlineData("Left Cmd+Backspace", "|o")]
    [InlineData("Left Cmd+Shift+Left", "|o")]
    [InlineData("AltGr+Backspace", "one tw|")]
    public void The_keys_of_a_Mac_work_too(string keys, string left) => AssertKeys("one two", keys, left);

    /// <summary>
    /// The second click takes the run under the mouse, even if it is only a comma, and the third
    /// and later ones take everything. A drag after one click selects by letters, from before "n"
    /// to before "ж". After two clicks it grows by whole words and keeps the first word, also when
    /// it goes backwards from "two" to "one".
    /// </summary>
    [Theory]
    [InlineData(1, "w", null, "one, t|wo  Ёжик!")]
    [InlineData(2, "w", null, "one, |  Ёжик!")]
    [InlineData(2, "o  ", null, "one, |  Ёжик!")]
    [InlineData(2, "ж", null, "one, two  |!")]
    [InlineData(2, ",", null, "one| two  Ёжик!")]
    [InlineData(2, "!", null, "one, two  Ёжик|")]
    [InlineData(3, "w", null, "|")]
    [InlineData(4, "w", null, "|")]
    [InlineData(1, "n", "ж", "o|жик!")]
    [InlineData(2, "w", "ж", "one, |!")]
    [InlineData(2, "w", "n", "|  Ёжик!")]
    public void A_double_click_selects_a_word_a_third_one_everything_and_a_drag_more_words(int clicks, string at, string? to, string left)
    {
        _input.Text = "one, two  Ёжик!";
        Loop.Step(1.0 / 60.0);
        // The press below is the last of the clicks, so that it can go on as a drag; only the ones
        // before it are complete clicks.
        for (var i = 1; i < clicks; i++)
        {
            Run(Hand.Click(PlaceOf(at)));
        }

        Run(Hand.Press(PlaceOf(at)));
        if (to != null)
        {
            Run(Hand.MoveTo(PlaceOf(to)));
        }

        Run(Hand.Release(PlaceOf(to ?? at)));
        Run(Hand.Type("|"));
        Assert.Equal(left, _input.Text);
    }

    [Fact]
    public void A_text_that_is_too_long_is_not_cut_inside_a_letter()
    {
        // The length counts UTF-16 units. The family takes 2 + 1 + 2 + 1 + 2 = 8, which with "ab"
        // makes 10, so all of it goes. The thumb with its skin tone takes 4, which leaves room for
        // two digits.
        _input.MaxLength = 8;
        _input.Text = "ab👨‍👩‍👧";
        Assert.Equal("ab", _input.Text);
        _input.Text = "ab👍🏽123";
        Assert.Equal("ab👍🏽12", _input.Text);
    }

    [Fact]
    public void Two_clicks_select_a_word_only_if_they_are_quick_and_close_to_each_other()
    {
        _input.Text = "one two";
        Loop.Step(1.0 / 60.0);
        // The first two clicks are quick but apart, the last two close but 0.6 seconds apart. Had
        // either pair counted as a double click, the "|" would have replaced a word.
        Run(Hand.Click(PlaceOf("w")));
        Run(Hand.Click(PlaceOf("n")));
        Run(Hand.Wait(0.6));
        Run(Hand.Click(PlaceOf("n")));
        Run(Hand.Type("|"));
        Assert.Equal("o|ne two", _input.Text);
    }

    [Fact]
    public void The_first_click_into_a_long_text_hits_the_letter_under_the_mouse()
    {
        _input.Text = string.Concat(Enumerable.Repeat("long ", 40)) + "end";
        Loop.Step(1.0 / 60.0);
        // The text has 203 letters, far more than fit into 700 pixels. The click near the left
        // edge must find the text still at its beginning, not scrolled to its end by the
        // activation.
        Run(Hand.Click(new Vector2(3, 30)));
        Run(Hand.Type("|"));
        Assert.Equal('|', _input.Text[0]);
    }

    private void AssertKeys(string text, string keys, string left)
    {
        _input.Text = text;
        _input.Activate();
        foreach (var stroke in keys.Split(' '))
        {
            // The last name is the key itself and must be a member of Key, or Enum.Parse throws.
            // Those before it are held keys, where any name not listed counts as Command.
            var names = stroke.Split('+');
            Run(Hand.Strike(Enum.Parse<Key>(names[^1]), Array.ConvertAll(names[..^1], static name => name switch
            {
                "Ctrl" => Key.RightControl,
                "Shift" => Key.LeftShift,
                "Alt" => Key.LeftAlt,
                "AltGr" => Key.RightAlt,
                _ => Key.LeftCommand,
            })));
        }

        Run(Hand.Type("|"));
        Assert.Equal(left, _input.Text);
    }

    /// <summary>Returns the place of the first letter of a part of the text, a little left of its middle.</summary>
    private Vector2 PlaceOf(string part)
    {
        var (label, at) = (_input.Label!, _input.Text.IndexOf(part, StringComparison.Ordinal));
        var (from, to) = (label.Placed!.CaretAt(at), label.Placed.CaretAt(at + 1));
        // At 40 % of the way between the carets around the letter, the nearest caret is the one
        // before it, so a click there puts the caret in front of the letter. The carets count from
        // the lower corner of the label's box, and the matrix takes the sum into the world.
        return Vector2.Transform(label.Node.Rect!.LocalBox.Min + Vector2.Lerp(from, to, 0.4f), label.Node.WorldMatrix);
    }
}
