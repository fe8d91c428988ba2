using Kesh.Engine.Audio;
using Kesh.Runtime;

namespace Kesh.Engine.Tests.Audio;

public class SoundRecipeTests
{
    public static TheoryData<string> Sounds => [.. Directory.EnumerateFiles(AssetFolder.Path("sounds"), "*.json", SearchOption.AllDirectories)];

    [Theory]
    [MemberData(nameof(Sounds))]
    public void Every_written_sound_is_audible_and_never_too_loud(string path)
    {
        var clip = SoundRecipe.Read(Path.GetFileName(path), File.ReadAllText(path));
        var peak = clip.Samples.ToArray().Max(MathF.Abs);
        Assert.InRange(peak, 0.2f, 1f);
        Assert.InRange(clip.Length, 0.03f, 60f);

        // Its end leads into silence, or for music into its beginning, without a click.
        Assert.InRange(MathF.Abs(clip.Samples[^1] - (path.Contains("music") ? clip.Samples[0] : 0f)), 0f, 0.1f);
    }

    [Fact]
    public void Notes_have_their_pitch_and_place()
    {
        var clip = SoundRecipe.Read("a", """
            { "layers": [ { "wave": "square", "beat": 0.5, "notes": ". a4 a5", "volume": "0:1~step 0.5:0" } ] }
            """);

        Assert.Equal(1.5f, clip.Length, 3);
        Assert.Equal(0, Waves(0, 0.5));
        Assert.InRange(Waves(0.5, 1), 219, 221);
        Assert.InRange(Waves(1, 1.5), 438, 442);

        int Waves(double from, double to)
        {
            var part = clip.Samples[(int)(from * 44100)..(int)(to * 44100)].ToArray();
            return part.Zip(part.Skip(1)).Count(s => s.First <= 0 && s.Second > 0);
        }
    }

    [Theory]
    [InlineData("""{ "layers": [ { "wafe": "sine" } ] }""", "\"wafe\" means nothing here")]
    [InlineData("""{ "layers": [ { "wave": "sinus" } ] }""", "should be one of sine, triangle")]
    [InlineData("""{ "layers": [ { "notes": "c4 h4" } ] }""", "\"h4\" should be a note")]
    [InlineData("""{ "layers": [ { "volume": "0:1 999:0" } ] }""", "lasts longer")]
    [InlineData("""{ }""", "has no \"layers\"")]
    public void Slips_are_named(string text, string expected) =>
        Assert.Contains(expected, Assert.Throws<FormatException>(() => SoundRecipe.Read("a", text)).Message);
}
