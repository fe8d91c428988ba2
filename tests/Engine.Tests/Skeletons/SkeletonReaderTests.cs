/*
 * Checks how skeleton files are read, how one file builds on another, and how mistakes in them are
 * reported. Most tests hand SkeletonFiles.Read a few made-up files, often the Front text with one
 * piece replaced, and then look at the rig or at the message of the FormatException. The message
 * has to start with the file at fault, because a figure may draw on several files. The last tests
 * cover drawings: cutting an SVG into parts and drawing a strip of animation frames.
 */
using System.Numerics;
using Kesh.Engine.Skeletons;

namespace Kesh.Engine.Tests.Skeletons;

public class SkeletonReaderTests
{
    /// <summary>
    /// The part "eyes:head" is called eyes and hangs on the bone head. A part without a colon needs
    /// a bone of its own name. The tests replace exact pieces of this text, so a change of its
    /// wording or spacing can turn a replacement into one that does nothing.
    /// </summary>
    private const string Front = """
        {
          "art": "front.svg",
          "bones": { "root": { "at": [0, 0] }, "head": { "parent": "root", "at": [0, -50] } },
          "parts": ["root", "head", "eyes:head"],
          "animations": {
            "idle": { "length": 1, "head": { "turn": "0:5" }, "show": { "eyes": "0.5:off" } },
            "die": { "length": 2 }
          }
        }
        """;

    [Fact]
    public void A_skeleton_that_is_like_another_replaces_only_what_it_names()
    {
        var data = SkeletonFiles.Read(
            "units/imp/back.json",
            ("units/imp/front.json", Front),
            ("units/imp/back.json", """
                {
                  "like": "front.json", "art": "back.svg",
                  "bones": { "head": { "at": [0, -60] } },
                  "parts": ["head", "root"],
                  "animations": { "die": { "length": 3 } }
                }
                """));
        var rig = data.Figures[0].Rig;

        // The path of the art is resolved against the folder of the file that names it.
        Assert.Equal("units/imp/back.svg", rig.ArtPath);
        // Only "at" was given, so the head keeps its inherited parent, the root at index 0.
        Assert.Equal(new Bone("head", 0, new Vector2(0, -60)), rig.Bones[1]);
        // A part list replaces the inherited one as a whole. It isn't merged, which is why the
        // eyes are gone.
        Assert.Equal(["head", "root"], rig.Parts.Select(p => p.Name));
        Assert.Equal((1f, 3f), (data.GetDuration("idle"), data.GetDuration("die")));
        // The inherited animation hides the eyes, but this figure is seen from behind and has none. So this part of the
        // animation must be left out.
        Assert.Empty(rig.Animations["idle"].Shows);
    }

    [Fact]
    public void An_animation_that_is_like_another_replaces_only_its_own_tracks()
    {
        var data = SkeletonFiles.Read(
            "back.json",
            ("front.json", Front.Replace("\"die\": {", "\"_hop\": { \"length\": 4, \"head\": { \"turn\": \"0:9\", \"alpha\": \"0:0.5\" } }, \"die\": {")),
            ("back.json", """
                { "like": "front.json", "animations": { "win": { "like": "_hop", "head": { "turn": "0:7" } } } }
                """));
        var win = data.Figures[0].Rig.Animations["win"];

        // The animation _hop can be built upon, but it isn't offered as one to play.
        Assert.False(data.HasAnimation("_hop"));
        Assert.Equal(4f, win.Length);
        // Tracks are replaced one by one, not bone by bone: the head gets the new turn of 7 and
        // keeps the inherited alpha of 0.5.
        Assert.Equal((7f, 0.5f), (win.Bones[0].Turn!.At(0), win.Bones[0].Alpha!.At(0)));
    }

    /// <summary>
    /// Each row swaps one piece of Front for a wrong one, wherever it occurs. The last row thus
    /// removes all closing braces. An empty expected text fits any message, so those rows check
    /// only that a file is named.
    /// </summary>
    [Theory]
    [InlineData("\"length\": 1", "\"lenght\": 1", "no bone is called \"lenght\"")]
    [InlineData("0:5", "0:5~bouncy", "animation \"idle\": head.turn: no ease is called \"bouncy\"")]
    [InlineData("0:5", "0:5 1", "should read time:value")]
    [InlineData("0:5", "1:5 0:2", "stands after a later key")]
    [InlineData("0:5", "0:NaN", "is no number")]
    [InlineData("\"eyes:head\"", "\"eyes\"", "no bone is called \"eyes\"")]
    [InlineData("\"eyes:head\"", "7", "")]
    [InlineData("\"parent\": \"root\"", "\"parent\": \"head\"", "hangs nowhere")]
    [InlineData("0.5:off", "0.5:of", "should be on or off")]
    [InlineData("\"art\": \"front.svg\",", "", "has no \"art\"")]
    [InlineData("\"art\": \"front.svg\"", "\"like\": \"front.json\"", "refers to itself")]
    [InlineData("\"art\": \"front.svg\"", "\"figures\": [ { \"of\": \"front.json\" } ]", "refers to itself")]
    [InlineData("\"art\": \"front.svg\"", "\"figures\": [ { \"of\": \"gone.json\" } ]", "gone.json: no such file")]
    [InlineData("}", "", "")]
    public void Mistakes_in_a_skeleton_are_reported_with_their_file(string right, string wrong, string expected)
    {
        // ThrowsAny also accepts types derived from FormatException. Broken JSON has to arrive as
        // one of these too.
        var error = Assert.ThrowsAny<FormatException>(
            () => SkeletonFiles.Read("front.json", ("front.json", Front.Replace(right, wrong))));

        Assert.Contains(".json: ", error.Message);
        Assert.Contains(expected, error.Message);
    }

    [Theory]
    [InlineData("{ \"art\": ")]
    [InlineData("{ \"animations\": { \"idle\": { \"like\": \"gone\" } } }")]
    public void A_mistake_in_an_inherited_file_is_reported_with_the_name_of_that_file(string inherited)
    {
        // The inherited path is joined to the folder without resolving the "..", and the made-up
        // file must be listed under exactly that path to be found.
        var error = Assert.ThrowsAny<FormatException>(() => SkeletonFiles.Read(
            "imp/back.json", ("imp/back.json", """{ "like": "../rig.json" }"""), ("imp/../rig.json", inherited)));

        Assert.StartsWith("imp/../rig.json: ", error.Message);
    }

    [Fact]
    public void A_drawing_with_two_parts_of_the_same_name_is_reported()
    {
        var error = Assert.Throws<FormatException>(() => SvgParts.Cut("""
            <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><g id="arm"/><g id="arm"/></svg>
            """));
        Assert.Contains("\"arm\"", error.Message);
    }

    [Theory]
    [InlineData("<svg")]
    [InlineData(null)]
    public void A_strip_whose_drawing_is_damaged_or_missing_names_that_drawing(string? drawing)
    {
        var imp = SkeletonFiles.Imp;
        // A null drawing stands for a missing file and "<svg" for a damaged one. Both must end in
        // the same kind of error, which names the art and not the skeleton file.
        var error = Assert.Throws<FormatException>(() => new SkeletonStrip(imp, _ => drawing ?? throw new FileNotFoundException("no such file")));
        Assert.StartsWith($"{imp.Figures[0].Rig.ArtPath}: ", error.Message);
    }

    [Fact]
    public void A_strip_of_an_animation_shows_every_frame()
    {
        using var strip = new SkeletonStrip(SkeletonFiles.Imp, File.ReadAllText);
        using var picture = strip.Draw(["idle", "atack"], 5, 40);
        using var pixels = SkiaSharp.SKBitmap.FromImage(picture);

        // The frames start 6 pixels from the left, and the rest of the width is shared by the five
        // columns.
        var cell = (picture.Width - 6) / 5;
        for (var i = 0; i < 5; i++)
        {
            // Walks through one cell of the top row, line by line: p = cell + 2 is the third pixel
            // of the second line.
            var colours = Enumerable.Range(0, cell * 40).Select(p => pixels.GetPixel(6 + (i * cell) + (p % cell), 6 + (p / cell)));
            // A cell that shows only the background has few colours, while the soft edges of a
            // drawn figure bring many.
            Assert.True(colours.Distinct().Count() > 20, $"frame {i} is empty");
        }
    }
}
