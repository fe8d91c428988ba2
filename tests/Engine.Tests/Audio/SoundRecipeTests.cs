/*
 * Checks authored sounds against limits for loudness, brightness, length and clicks, and small
 * recipes against exact expectations. Score wraps a few lines of score in a band of two simple
 * instruments, Play reads and renders the result, and Waves measures pitch by counting cycles in a
 * stretch of time. A count of 0 stands for silence, so the same helper also checks when notes
 * begin and end.
 */
using Kesh.Engine.Audio;

namespace Kesh.Engine.Tests.Audio;

public class SoundRecipeTests
{
    private const string Instruments = """
        {
          "plain": [ { "wave": "square", "volume": "0:1~step 9:1", "release": 0.01 } ],
          "drum": [ { "wave": "sine", "pitch": "0:100", "volume": "0:1 0.2:0" } ]
        }
        """;

    public static TheoryData<string> Sounds => [.. SoundRecipe.NamesOfAll()];

    [Theory]
    [MemberData(nameof(Sounds))]
    public void Every_authored_sound_has_a_sensible_loudness_and_length_and_no_clicks(string name)
    {
        var isMusic = name.StartsWith("music/", StringComparison.Ordinal);
        foreach (var clip in SoundRecipe.MakeAll(name))
        {
            var figures = SoundFigures.Of(clip);
            Assert.InRange(figures.Peak, 0.05f, 0.95f);
            Assert.InRange(figures.Loudness, -34f, -14f);
            Assert.InRange(figures.Brightness, 100f, 6500f);
            Assert.InRange(clip.Length, isMusic ? 60f : 0.03f, isMusic ? 180f : 8f);
            var samples = clip.Samples;
            // Index ^2 is the last left sample. Music repeats, so only the step from its end to
            // its start matters: from 3000 to 2000 is 1000 and passes. Other sounds must begin and
            // end near zero.
            var jump = isMusic ? Math.Abs(samples[^2] - samples[0]) : Math.Max(Math.Abs((int)samples[^2]), Math.Abs((int)samples[0]));
            Assert.InRange(jump, 0, isMusic ? 2500 : 400);
        }
    }

    [Fact]
    public void Notes_sound_at_the_right_time_and_pitch()
    {
        // At tempo 60 each of the four steps lasts a second: a rest, a4, then a5 held for two. So
        // 0.8 seconds of 440 Hz give 352 waves, and 1.8 seconds of 880 Hz give 1584.
        var clip = Play(""" "tempo": 60, "beats": 4, "sections": { "a": { "p": "| . a4 a5 - |" } } """);
        Assert.Equal(0, Waves(clip, 0, 0.95));
        Assert.InRange(Waves(clip, 1.1, 1.9), 351, 353);
        Assert.InRange(Waves(clip, 2.1, 3.9), 1582, 1586);
        Assert.Equal(0, Waves(clip, 4.1, 4.3));
    }

    [Theory]
    [InlineData("C", "1", 261.6)]
    [InlineData("Am7", "7", 392)]
    [InlineData("F#m", "3", 220)]
    [InlineData("Bbmaj7", "8", 466.2)]
    [InlineData("G C", "._1", 261.6)]
    public void Steps_follow_the_chords(string chord, string step, double pitch)
    {
        var clip = Play($$""" "tempo": 240, "sections": { "a": { "chords": "{{chord}}", "p": "{{step}}" } } """);
        // A semitone is more than the tolerance: 261.6 Hz gives 104.6 waves in 0.4 seconds, the
        // next note up 110.9. For "G C" the stretch lies under the second chord.
        Assert.InRange(Waves(clip, 0.55, 0.95), (pitch * 0.4) - 1.5, (pitch * 0.4) + 1.5);
    }

    [Fact]
    public void A_loop_is_as_long_as_its_bars_and_its_last_notes_ring_on_at_its_beginning()
    {
        var loop = SoundRecipe.Read(
            Score(""" "tempo": 60, "beats": 1, "sections": { "a": { "d": ". . . . . . . . . x" } } """, "\"loop\": true, "), Instruments).Render("a");
        // Ten steps share one second, so the drum starts at 0.9 and lasts 0.2 seconds. Its second
        // half has to be mixed into the first 0.1 seconds instead of making the loop longer.
        Assert.Equal(1f, loop.Length, 3);
        Assert.InRange(Waves(loop, 0, 0.095), 8, 10);
        Assert.Equal(0, Waves(loop, 0.2, 0.85));
    }

    [Fact]
    public void Takes_of_a_sound_differ_but_each_is_always_rendered_the_same()
    {
        var recipe = SoundRecipe.Read("""{ "takes": 2, "layers": [ { "pitch": "0:500" } ] }""");
        // Rendering twice from one recipe also shows that the first call leaves nothing behind
        // that alters the second.
        Assert.Equal(recipe.Render("a").Samples.ToArray(), recipe.Render("a").Samples.ToArray());
        Assert.NotEqual(recipe.Render("a").Samples.ToArray(), recipe.Render("a", 1).Samples.ToArray());
    }

    [Theory]
    [InlineData("""{ "layers": [ { "wafe": "sine" } ] }""", "wafe")]
    [InlineData("""{ "layers": [ { "wave": "sinus" } ] }""", "wave")]
    [InlineData("""{ "layers": [ { "volume": "0:1 999:0" } ] }""", "lasts longer")]
    [InlineData("""{ "score": { "band": { "p": { "instrument": "plain" } }, "sections": { "a": { "p": "c4 h4" } } } }""", "\"h4\" should be a note")]
    [InlineData(
        """{ "score": { "band": { "p": { "instrument": "plain" } }, "sections": { "a": { "chords": "Cx", "p": "1" } } } }""",
        "\"Cx\" should be a chord")]
    [InlineData("""{ "score": { "band": { "p": { "instrument": "harp" } }, "sections": { "a": { "p": "c4" } } } }""", "no instrument \"harp\"")]
    [InlineData("""{ "score": { "sections": { "a": { "bars": "1", "p": "c4" } } } }""", "isn't in the band")]
    [InlineData("""{ "score": { "sections": { "a": { "like": "b" }, "b": { "like": "a" } } } }""", "is like itself")]
    [InlineData("""{ }""", "neither")]
    public void Mistakes_in_a_sound_recipe_are_reported(string text, string expected) =>
        Assert.Contains(expected, Assert.Throws<FormatException>(() => SoundRecipe.Read(text, Instruments)).Message);

    [Fact]
    public void A_mistake_in_an_instruments_tones_is_reported_like_any_other()
    {
        var recipe = SoundRecipe.Read(Score(""" "sections": { "a": { "p": "c4 e4" } } """), """
            { "plain": [ { "wave": "struck", "modes": "1:0.5" } ], "drum": [] }
            """);
        // Reading succeeds, and the mistake appears only in rendering. Assert.Throws wants exactly
        // this type, so a FormatException wrapped in another exception would fail.
        Assert.Contains("\"1:0.5\" should read", Assert.Throws<FormatException>(() => recipe.Render("a")).Message);
    }

    /// <summary>
    /// The text in more goes directly before the score, so it must end with a comma.
    /// </summary>
    private static string Score(string score, string more = "") =>
        $$"""{ {{more}}"score": { "band": { "p": { "instrument": "plain", "room": 0 }, "d": { "instrument": "drum", "room": 0 } }, {{score}} } }""";

    private static AudioClip Play(string score) => SoundRecipe.Read(Score(score), Instruments).Render("a");

    /// <summary>
    /// Counts the left channel's rises from zero or below to above zero, one per cycle for a plain
    /// square or sine. The end is cut to the clip's length, so a stretch beyond it counts 0.
    /// </summary>
    private static int Waves(AudioClip clip, double from, double to)
    {
        var end = Math.Min((int)(to * clip.SampleRate), clip.Samples.Length / 2);
        var count = 0;
        for (var i = (int)(from * clip.SampleRate) + 1; i < end; i++)
        {
            count += clip.Samples[(i - 1) * 2] <= 0 && clip.Samples[i * 2] > 0 ? 1 : 0;
        }

        return count;
    }
}
