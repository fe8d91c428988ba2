using System.Text.Json.Nodes;
using Kesh.Core.Amf3;
using Kesh.Net.Commands;

namespace Kesh.Benchmarks.Net;

/// <summary>
/// Compares the speed of the AMF codec with that of the runtime's JSON for the same values, and measures how fast the
/// server handles commands.
/// </summary>
internal static class NetMeasures
{
    public static void Run()
    {
        Codec();
        ServerMeasure.Run();
    }

    private static void Codec()
    {
        var content = new DirectoryInfo(Path.Combine(AppContext.BaseDirectory, "content"));
        var file = content.EnumerateFiles("*.amf", SearchOption.AllDirectories).MaxBy(file => file.Length)!;
        var bytes = File.ReadAllBytes(file.FullName);
        var template = Amf.Decode(bytes);
        var text = System.Text.Encoding.UTF8.GetBytes(AmfJson.ToJson(template)!.ToJsonString());
        var json = JsonNode.Parse(text)!;
        Touch(json);
        var strap = new Amf.Strap();

        var race = LongRace(
            () => Amf.Decode(bytes),
            () => Touch(JsonNode.Parse(text)),
            () => JsonNode.Parse(text),
            () =>
            {
                strap.Clear();
                template.Encode(strap);
            },
            () => json.ToJsonString());

        Console.WriteLine($"{file.Name}: {bytes.Length:N0} bytes, {text.Length:N0} as JSON");
        Report("decode", race[0], race[1]);
        Report("decode, the JSON's values left unread", race[0], race[2]);
        Report("encode", race[3], race[4]);
    }

    /// <summary>
    /// Returns each action's best time from many short races, in nanoseconds. Other work on the machine disturbs some
    /// of the races, but hardly all of them.
    /// </summary>
    private static double[] LongRace(params Action[] rivals)
    {
        var races = Enumerable.Range(0, 20).Select(_ => Stopclock.Race(10, rivals)).ToList();
        return [.. rivals.Select((_, i) => races.Min(race => race[i].Nanoseconds))];
    }

    private static void Report(string what, double ours, double rival) =>
        Console.WriteLine($"{what}: {ours / 1000:N0} µs, JSON {rival / 1000:N0} µs: {rival / ours:N1} times as fast");

    /// <summary>
    /// Reads all nodes, because the runtime creates them only when they are first read. Without this, the comparison
    /// with the codec would be unfair.
    /// </summary>
    public static int Touch(JsonNode? node) => node switch
    {
        JsonObject map => map.Sum(entry => Touch(entry.Value)),
        JsonArray list => list.Sum(Touch),
        _ => 1,
    };
}
