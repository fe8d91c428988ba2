/*
 * Checks the layout of text: tags, line breaks, measuring, automatic size, the caret, and the
 * fonts and atlas page behind them. Most tests get a TextLayout from Layout, change its Box or
 * Style, and read a measurement or count the quads that Draw adds to a DrawList. A visible letter,
 * sprite or replacement box is one quad, and a space is none. Positions count upwards, so a higher
 * line has a larger y.
 */
using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Text;
using Kesh.Testing;

namespace Kesh.Engine.Tests.Text;

public class TextLayoutTests
{
    private static readonly Sprite Coin = new() { Name = "coin", Size = new Vector2(32, 32), Page = new TexturePage(8, 8) };

    /// <summary>
    /// Only "coin" is a known sprite. For other names the lookup gives null, and the tag then
    /// counts as invalid.
    /// </summary>
    private readonly Typesetter _typesetter = new(
        FontLibrary.Packaged, new GlyphAtlas(new PageSpace(1024, 1024).Take(1000, 1000)), name => name == "coin" ? Coin : null);

    /// <summary>
    /// The numbers count visible characters without spaces. "&lt;color=red&gt;&lt;empty&gt;" gives
    /// 7, because the first tag is valid and hidden while the second is unknown and shown as it
    /// stands. "&lt;sprite name=ghost&gt;" has 19 characters, one of them a space, which leaves 18.
    /// A closing tag without an opening one is shown, but tags may be closed in a different order
    /// than they were opened.
    /// </summary>
    [Theory]
    [InlineData("plain", 5)]
    [InlineData("<color=red>open", 4)]
    [InlineData("<color=#ff8000>a</color><color=#ff800080>b</color>", 2)]
    [InlineData("<b>a</b> <size=125%>b</size><voffset=-3>c</voffset>", 3)]
    [InlineData("<b>a<color=red>b</b>c</color>", 3)]
    [InlineData("<sprite name=coin>5", 2)]
    [InlineData("<color=red><empty>", 7)]
    [InlineData("<sprite name=ghost>", 18)]
    [InlineData("</b>", 4)]
    [InlineData("a < b > c", 5)]
    [InlineData("<color=nocolor><size=x%><size=-5%><voffset=NaN>", 47)]
    [InlineData("<", 1)]
    [InlineData("<>", 2)]
    [InlineData("<<b>x", 2)]
    [InlineData("∞×Ж", 3)]
    [InlineData("", 0)]
    public void Valid_tags_are_hidden_and_everything_else_is_shown(string text, int shown)
    {
        var layout = Layout(text, new TextStyle { Wraps = false });
        var list = new DrawList();
        layout.Draw(list, Matrix3x2.Identity, DrawScope.For(Matrix3x2.Identity), Rgba.White);
        Assert.Equal(shown, list.QuadCount);
    }

    [Fact]
    public void Tags_change_the_colour_size_and_height_of_the_text_inside_them()
    {
        var list = new DrawList();
        Layout("x<color=#ff0000><size=200%><voffset=5>x</voffset></size></color>x", new TextStyle { Align = TextAlign.Left })
            .Draw(list, Matrix3x2.Identity, DrawScope.For(Matrix3x2.Identity), new Rgba(0, 0, 255, 128));
        var (first, second, third) = (Quad(list, 0), Quad(list, 1), Quad(list, 2));
        Assert.Equal(first.Color, third.Color);
        // The tag replaces the colour but keeps the opacity of 128 that the whole text was drawn
        // with.
        Assert.Equal(new Rgba(255, 0, 0, 128).Premultiply(1f), second.Color);
        Assert.Equal(first.Bottom, third.Bottom);
        // The ranges are wide because the edges of a quad needn't match the offset and the size
        // exactly.
        Assert.InRange(second.Bottom - first.Bottom, 3f, 6f);
        Assert.InRange(second.Height / first.Height, 1.7f, 2.2f);
    }

    [Fact]
    public void Lines_break_at_spaces_and_are_measured_as_they_are_placed()
    {
        var style = new TextStyle { Size = 20 };
        var layout = Layout("one two three four five", style);
        var natural = layout.Measure();
        // At size 20 a line is about 23.4 high, so this checks that the text takes a single line.
        Assert.Equal(1, (int)MathF.Round(natural.Y / (20 * 1.1719f)));
        var narrow = layout.Measure(natural.X / 2f);
        Assert.True(narrow.X <= natural.X / 2f);
        Assert.True(narrow.Y >= natural.Y * 1.99f);
        // A box of exactly the measured size must not cause another break, so measuring and
        // placing have to agree on the widths.
        layout.Box = natural;
        Assert.Equal(1, layout.LineCount);
        layout.Box = narrow;
        Assert.Equal((int)MathF.Round(narrow.Y / natural.Y), layout.LineCount);
        layout.Box = natural * 3f;
        // In a box three times as large, the text keeps its size and stands in the middle.
        var (min, max) = layout.Taken;
        Assert.True(
            Vector2.Distance(natural, max - min) < 0.1f && Vector2.Distance(layout.Box / 2f, (min + max) / 2f) < 0.1f,
            $"{min} to {max} of {layout.Box}");
        // The empty line between the two breaks counts as well.
        Assert.Equal(3, Lines("a\n\nb"));
        // A word without spaces that is wider than the box is broken inside.
        Assert.True(Lines("Unbreakableunbreakable") > 1);

        int Lines(string text)
        {
            var other = Layout(text, style);
            other.Box = new Vector2(60, 100);
            return other.LineCount;
        }
    }

    [Fact]
    public void The_area_of_a_text_with_a_line_break_contains_only_its_lines()
    {
        var layout = Layout("one\ntwo", new TextStyle { Size = 20 });
        // The measured size must match the area taken, so the line break itself may add neither
        // width nor another line.
        var (min, max) = layout.Taken;
        Assert.True(Vector2.Distance(layout.Measure(), max - min) < 0.1f, $"{min} to {max} of {layout.Box}");
    }

    [Fact]
    public void Short_centred_texts_leave_no_single_word_on_the_last_line()
    {
        var layout = Layout("one two three four five six", new TextStyle { Size = 20 });
        // The box is a tenth too narrow for one line. Filling the first line as far as possible
        // would leave "six" alone on the second.
        layout.Box = new Vector2(layout.Measure().X * 0.9f, 60f);
        Assert.Equal(2, layout.LineCount);
        // The caret after "three" stands higher than the one inside "four", so the break lies
        // between these words.
        Assert.True(layout.CaretAt("one two three".Length).Y > layout.CaretAt("one two three fo".Length).Y);
    }

    [Theory]
    [InlineData("AEHKMNRWXZ")]
    [InlineData("0123456789")]
    [InlineData("ЖФЩЭЯфжы×")]
    public void The_letters_of_the_rounded_font_cover_those_of_the_sharp_font(string text)
    {
        var (sharp, round) = (FontLibrary.Packaged.Get(FontLibrary.Black), FontLibrary.Packaged.Get(FontLibrary.Soft));
        foreach (var letter in text)
        {
            using var inner = sharp.OutlineOf(letter, 100f);
            using var outer = round.OutlineOf(letter, 100f);
            // What remains of the sharp letter once the rounded one is taken away. It may only be
            // a sliver, thinner than 1 at a font size of 100.
            using var missing = inner.Op(outer, SkiaSharp.SKPathOp.Difference);
            Assert.True(missing.TightBounds is { Width: < 1f } or { Height: < 1f }, $"{letter} lacks {missing.TightBounds}");
            // The rounded letter must also be larger, though only slightly: its width and height
            // together grow by 0.5 to 10.
            Assert.InRange(outer.TightBounds.Width + outer.TightBounds.Height - inner.TightBounds.Width - inner.TightBounds.Height, 0.5f, 10f);
        }
    }

    [Fact]
    public void Letters_that_fit_into_each_other_are_placed_closer_together()
    {
        // The pair must be 2 to 10 percent of the font size narrower than its letters apart. Two H
        // have straight sides and get no such correction.
        Assert.InRange(WidthOf("AV") - WidthOf("A") - WidthOf("V"), -0.1f * 100f, -0.02f * 100f);
        Assert.Equal(WidthOf("H") * 2f, WidthOf("HH"), 3);

        float WidthOf(string text) => Layout(text, new TextStyle { Size = 100 }).Measure().X;
    }

    /// <summary>
    /// The short text can reach the maximum of 60, while the long title has to stay at 40 or below
    /// to fit.
    /// </summary>
    [Theory]
    [InlineData("12", 60f)]
    [InlineData("A title that is far too long for one line", 40f)]
    public void Auto_size_fills_the_box_up_to_its_maximum(string text, float largest)
    {
        var layout = Layout(text, new TextStyle { AutoSize = true, MinSize = 5, MaxSize = 60 });
        layout.Box = new Vector2(200, 80);
        Assert.InRange(layout.FontSize, 10f, largest);
        // Fixes the size that was found and measures with it, to prove that the text really fits
        // into the box of 200 by 80.
        layout.Style = layout.Style with { AutoSize = false, Size = layout.FontSize };
        var taken = layout.Measure(200);
        Assert.True(taken.X <= 200.1f && taken.Y <= 80.1f);
        // Nothing fits into an empty box, so the size stops at its minimum instead of falling to
        // zero.
        layout.Box = Vector2.Zero;
        layout.Style = layout.Style with { AutoSize = true };
        Assert.Equal(5f, layout.FontSize);
    }

    /// <param name="isName">Whether the text is a player's name, which may be long and have no space.</param>
    [Theory]
    [InlineData("WWWWWWWWWWWWWWWWWWWW", true, true)]
    [InlineData("WWWWWWWWWWWWWWWWWWWW", false, false)]
    [InlineData("WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW", true, false)]
    public void Only_a_players_name_may_be_broken_inside_a_word_to_fit_its_box(string text, bool isName, bool fits)
    {
        // A name is laid out without tags, and this is what permits breaks inside a word. At the
        // smallest size of 20 the box has room for two lines, which is enough for the shorter name
        // but not for the longer one.
        var layout = Layout(text, new TextStyle { AutoSize = true, MinSize = 20, MaxSize = 30, IsRich = !isName });
        layout.Box = new Vector2(200, 60);
        Assert.Equal(fits, layout.FitsBox);
    }

    [Fact]
    public void Each_place_of_the_caret_leads_back_to_its_character()
    {
        // Covers an empty text, a tag that is shown as plain text, a break at the end and half of
        // a surrogate pair.
        foreach (var text in (string[])["", "a", "hello <b> wörld", "two\nlines", "end\n", "half\ud800pair"])
        {
            var layout = Layout(text, new TextStyle { IsRich = false });
            // Includes text.Length, the place behind the last character.
            for (var i = 0; i <= text.Length; i++)
            {
                // The caret's position is moved up by 5, so that the point lies inside the line
                // and not on its edge.
                Assert.Equal(i, layout.IndexAt(layout.CaretAt(i) + new Vector2(0, 5)));
            }
        }
    }

    [Fact]
    public void A_counter_that_changes_every_frame_allocates_nothing()
    {
        // Outline, shadow and automatic size are switched on together, so their work is measured
        // too.
        var layout = Layout("0123456789", new TextStyle { Outline = 0.1f, Shadow = new Vector2(0, -0.1f), AutoSize = true });
        var list = new DrawList();
        var digits = new char[16];
        Assert.Equal(0, Allocations.OfSteady(() => Show(layout, list, digits, 10_000, 500)));

        static void Show(TextLayout layout, DrawList list, Span<char> digits, int from, int count)
        {
            for (var i = from; i < from + count; i++)
            {
                i.TryFormat(digits, out var length);
                // The digits are passed as a span, because making a string for each number would
                // itself allocate.
                layout.SetText(digits[..length]);
                layout.Measure();
                list.Clear();
                layout.Draw(list, Matrix3x2.Identity, DrawScope.For(Matrix3x2.Identity), Rgba.White);
            }
        }
    }

    /// <summary>
    /// The length is the number of bytes kept of a real font file. With 0 no file is written, so
    /// the font is missing.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(7)]
    [InlineData(1000)]
    [InlineData(100_000)]
    public void A_missing_or_cut_off_font_is_logged_once_and_shows_boxes(int length)
    {
        using var log = new CapturedLog();
        var folder = Directory.CreateTempSubdirectory("kesh-fonts").FullName;
        if (length > 0)
        {
            var whole = File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "fonts", $"{FontLibrary.Regular}.ttf"));
            File.WriteAllBytes(Path.Combine(folder, "Odd.ttf"), whole[..length]);
        }

        var layout = new TextLayout(new Typesetter(new FontLibrary(folder), GlyphAtlas.CreateAlone(), static _ => null))
        {
            Style = new TextStyle { Font = "Odd" }, Box = new Vector2(500, 50),
        };
        var list = new DrawList();
        // Two texts are drawn with the same broken font, to show that the second one doesn't log
        // again. Their 3 + 2 letters give the five boxes counted below.
        foreach (var text in (string[])["abc", "de"])
        {
            layout.SetText(text);
            layout.Draw(list, Matrix3x2.Identity, DrawScope.For(Matrix3x2.Identity), Rgba.White);
        }

        Assert.Equal(5, list.QuadCount);
        Assert.Contains(Path.Combine(folder, "Odd.ttf"), Assert.Single(log.Lines));
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void A_full_page_of_letters_is_cleared_and_reused()
    {
        // The page is too small for the whole alphabet at the default size, so the atlas has to
        // clear it on the way.
        var atlas = new GlyphAtlas(new PageSpace(128, 128).Take(100, 100));
        var layout = new TextLayout(new Typesetter(FontLibrary.Packaged, atlas, static _ => null)) { Box = new Vector2(500, 50) };
        var list = new DrawList();
        for (var letter = 'a'; letter <= 'z'; letter++)
        {
            layout.SetText([letter]);
            layout.Draw(list, Matrix3x2.Identity, DrawScope.For(Matrix3x2.Identity), Rgba.White);
        }

        // Clearing the page must not lose a letter from the draw list.
        Assert.Equal(26, list.QuadCount);

        // The page was cleared before its first upload. Only its white corner and the letters that are on it now must
        // be uploaded.
        var waiting = 0;
        while (atlas.Page.TryTakeUpload(out var upload))
        {
            waiting += upload.Width * upload.Height;
        }

        // The waiting copies may cover the page of 100 by 100 once, plus the white corner. Copies
        // kept for letters that were cleared away could exceed this.
        Assert.InRange(waiting, 1, (100 * 100) + (TexturePage.Corner * TexturePage.Corner));
    }

    private TextLayout Layout(string text, TextStyle style)
    {
        var layout = new TextLayout(_typesetter) { Style = style, Box = new Vector2(400, 100) };
        layout.SetText(text);
        return layout;
    }

    /// <summary>
    /// A quad has four vertices in a row. The first is at the bottom and the third is the opposite
    /// corner, so the difference of their y is the height.
    /// </summary>
    private static (float Bottom, float Height, uint Color) Quad(DrawList list, int index)
    {
        var corner = list.Vertices[index * 4];
        return (corner.Position.Y, list.Vertices[(index * 4) + 2].Position.Y - corner.Position.Y, corner.Color);
    }
}
