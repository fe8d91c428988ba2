/*
 * Pins the text helpers with tables of actual and expected values, where null means that nothing
 * was found. The tables go through AssertAll. Further tests cover numbers, keyboard layouts and
 * the choice of a language.
 */
using Kesh.Core.App;
using Kesh.Core.Text;

namespace Kesh.Core.Utilities;

public class TextTests
{
    /// <summary>
    /// The flag true searches for the last marker instead of the first. RemoveEnds takes off one
    /// ending, whereas TrimStart and TrimEnd repeat until none is left. The number for RemoveAfter
    /// and RemoveUntil may exceed the text, as 5 does here.
    /// </summary>
    [Fact]
    public void Texts_are_cut_at_markers() => AssertAll(
        ("[x]".SubstringBetween("[", "]"), "x"),
        ("[]".SubstringBetween("[", "]"), null),
        ("[a]b]".SubstringBetween("[", "]", true), "a]b"),
        ("key=value".SubstringAfter("="), "value"),
        ("keyvalue".SubstringAfter("="), null),
        ("a.b.c".SubstringAfter(".", true), "c"),
        ("a.b.c".SubstringBefore(".", true), "a.b"),
        ("report.txt.txt".RemoveEnds(".md", ".txt"), "report.txt"),
        ("ab/ab/x".TrimStart("ab/"), "x"),
        ("x.a.a".TrimEnd(".a"), "x"),
        ("a#b".RemoveAfter('#', 1), "a#"),
        ("a#".RemoveAfter('#', 5), "a#"),
        ("a#b".RemoveUntil('#', 1), "b"),
        ("a#".RemoveUntil('#', 5), ""),
        ("a-b-b".Remove("-b"), "a-b"),
        ("1\n2\r\n3".RemoveFirstLines(2), "3"));

    /// <summary>
    /// Enums become names in JSON. A format with too few arguments comes back unchanged instead of
    /// throwing.
    /// </summary>
    [Fact]
    public void Identifiers_and_values_are_converted_to_text() => AssertAll(
        ("battle_pass_window".CamelCase(), "BattlePassWindow"),
        ("a__b".CamelCase(), "AB"),
        ("_value".CamelCaseFromPrivateToPublic(), "Value"),
        ("_".CamelCaseFromPrivateToPublic(), "_"),
        ("BattlePassWindow".SplitWords(), "Battle Pass Window"),
        (new[] { 1, 2 }.ToJson(), "[1,2]"),
        (new[] { Platform.Ios }.ToJson(), "[\"Ios\"]"),
        ("{0}-{1:00}".F("a", 5), "a-05"),
        ("{0} of {1}".F(1), "{0} of {1}"));

    [Fact]
    public void Numbers_are_read_from_text_and_written_as_text()
    {
        // The smallest value marks unreadable text, and "12a" isn't read as far as its digits go.
        // Callers must compare with this mark.
        Assert.Equal(int.MinValue, "12a".StringToInt());
        Assert.Equal(-5, " -5 ".StringToInt());
        Assert.Equal(7, "".TryParseAsInt(7));
        Assert.Equal(float.MinValue, "x".StringToFloat());
        Assert.Equal(1.5f, "1.5".StringToFloat());
        // The float version accepts its bounds in either order; the integer version doesn't.
        Assert.True(5f.InRange(10f, 0f));
        Assert.False(5.InRange(10f, 0f));
        // The bounds themselves don't count as inside.
        Assert.False(1f.IsInside(1f, 2f));
        AssertAll(
            (0.ToDiffString(), "0"),
            (12.ToDiffString(), "+12"),
            (3.GetCardCountString(true), "<voffset=-2><size=125%>×</size></voffset>3"),
            (Md5Utils.GetMd5("abc"u8.ToArray()), "900150983cd24fb0d6963f7d28e17f72"));
    }

    [Fact]
    public void A_word_typed_in_the_wrong_keyboard_layout_is_found()
    {
        // The Latin letters sit on the same keys as the Russian word.
        Assert.Equal("привет", KeyboardLayout.GetKeyboardMistakes("ghbdtn").FromLatin);
        // The capital Q has no counterpart here and stays, while э becomes the apostrophe on its
        // key.
        Assert.Equal(("Q", "Q’"), (KeyboardLayout.GetKeyboardMistakes("Q").FromLatin, KeyboardLayout.GetKeyboardMistakes("Qэ").FromCyrillic));
        Assert.True("Привет".ContainsKeys("ghbdtn"));
    }

    /// <summary>
    /// A known language whose code isn't offered gives "en", an unknown name gives "ru".
    /// </summary>
    [Theory]
    [InlineData("Ukrainian", "ru")]
    [InlineData("Swedish", "en")] // its code is "sb", which isn't available
    [InlineData("Klingon", "ru")]
    public void The_devices_language_is_chosen_if_it_is_available(string language, string code) =>
        Assert.Equal(code, LanguageUtils.GetLanguageCode(null, language, ["ru", "en", "de"]));

    /// <summary>
    /// Assert.All checks the remaining cases after a failure, so one run shows all wrong ones.
    /// </summary>
    private static void AssertAll(params (string? Actual, string? Expected)[] cases) =>
        Assert.All(cases, c => Assert.Equal(c.Expected, c.Actual));
}
