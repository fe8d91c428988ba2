/*
 * Compares facts that are written down in the assets with the skeleton files from which they
 * follow. One test checks the table of animation lengths, the other the attack delay of each card
 * against the moment of the hit. Both read the real assets, so they fail when an animation is
 * changed without its facts, and their messages say how to put this right. Times may differ by
 * less than a thousandth of a second.
 */
using System.Text.Json;
using Kesh.Engine.Skeletons;

namespace Kesh.Engine.Tests.Skeletons;

public class AnimationLengthTests
{
    private static readonly string Assets = SkeletonFiles.Path("../../../../assets");

    [Fact]
    public void The_facts_contain_the_right_length_of_every_fighters_animation()
    {
        var table = JsonSerializer.Deserialize<Dictionary<string, Dictionary<string, float>>>(
            File.ReadAllText(Path.Combine(Assets, "facts", "animations.json")))!;
        var units = Directory.EnumerateFiles(Path.Combine(Assets, "art", "units"), "front.skel.json", SearchOption.AllDirectories);
        foreach (var file in units)
        {
            var skeleton = new SkeletonReader(File.ReadAllText).Read(file);
            // The table's keys are made of "units/" and the name of the folder that holds the
            // skeleton file.
            var unit = $"units/{Path.GetFileName(Path.GetDirectoryName(file))}";
            foreach (var name in skeleton.AnimationNames)
            {
                // An animation that the table lacks counts as 0 seconds long, so it is reported
                // unless its own length is practically 0.
                Assert.True(
                    table.TryGetValue(unit, out var known) && MathF.Abs(known.GetValueOrDefault(name) - skeleton.GetDuration(name)) < 0.001f,
                    $"{unit}, {name}: dotnet run --project src/Art.Tool -- lengths assets/art assets/facts/animations.json");
            }
        }
    }

    [Fact]
    public void Each_cards_attack_delay_matches_the_hit_in_its_fighters_animation()
    {
        // The cards are JSON with comments and trailing commas, which the parser refuses by
        // default.
        var options = new JsonDocumentOptions { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true };
        using var cards = JsonDocument.Parse(File.ReadAllText(Path.Combine(Assets, "templates", "cards.jsonc")), options);
        foreach (var (name, card) in cards.RootElement.EnumerateObject().Select(static card => (card.Name, card.Value)))
        {
            var unit = Get(card, "prefab").GetString()!;
            var skeleton = new SkeletonReader(File.ReadAllText).Read(Path.Combine(Assets, "art", unit, "front.skel.json"));
            // The first event named "hit" counts if there are several. Without such an event, or
            // without the animation "atack", the test ends with an exception.
            var hit = skeleton.Figures[0].Rig.Animations["atack"].Events.First(moment => moment.Name == "hit").Time;
            Assert.True(
                MathF.Abs(hit - Get(card, "attackDelay").GetSingle()) < 0.001f,
                $"cards.jsonc, {name}: write \"attackDelay\": {hit}, because {unit} hits at this time of its animation");
        }

        // A card inherits the values that it doesn't have from the card that it is like.
        JsonElement Get(JsonElement card, string key) =>
            card.TryGetProperty(key, out var value) ? value : Get(cards.RootElement.GetProperty(card.GetProperty("like").GetString()!), key);
    }
}
