using System.Text.Json;
using Kesh.Engine.Skeletons;
using Xunit;

namespace Kesh.Engine.Tests.Skeletons;

public class AnimationLengthTests
{
    [Fact]
    public void Fights_know_how_long_the_fighters_animations_last()
    {
        var assets = SkeletonFiles.Path("../../../../assets");
        var table = JsonSerializer.Deserialize<Dictionary<string, Dictionary<string, float>>>(
            File.ReadAllText(Path.Combine(assets, "facts", "animations.json")))!;
        var units = Directory.EnumerateFiles(Path.Combine(assets, "art", "units"), "front.skel.json", SearchOption.AllDirectories);
        foreach (var file in units)
        {
            var skeleton = new SkeletonReader(File.ReadAllText).Read(file);
            var unit = $"units/{Path.GetFileName(Path.GetDirectoryName(file))}";
            foreach (var name in skeleton.AnimationNames)
            {
                Assert.True(
                    table.TryGetValue(unit, out var known) && MathF.Abs(known.GetValueOrDefault(name) - skeleton.GetDuration(name)) < 0.001f,
                    $"{unit}, {name}: run the art tool's \"lengths\"");
            }
        }
    }
}
