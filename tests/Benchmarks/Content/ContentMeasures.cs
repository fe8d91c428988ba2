using System.Diagnostics;
using System.Text.Json.Nodes;
using Kesh.Benchmarks.Net;
using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Benchmarks.Content;

/// <summary>
/// Measures how long it takes to load a large amount of content, compared with parsing the same data as JSON, and what
/// lookups cost.
/// </summary>
internal static class ContentMeasures
{
    public static void Run()
    {
        var templates = SampleContent.Create();
        var json = templates.ToDictionary(template => template.Key, template => ToJson(Amf.Decode(template.Value)).ToJsonString());
        Console.WriteLine($"{templates.Count} templates, {templates.Values.Sum(bytes => bytes.Length) / 1024} KB packed, "
            + $"{json.Values.Sum(text => text.Length) / 1024} KB as JSON");

        Measure("records, first use", 1, () => Load(templates));
        Measure("records", 15, () => Load(templates));
        Measure("values only", 15, () =>
        {
            foreach (var bytes in templates.Values)
            {
                Amf.Decode(bytes);
            }
        });
        Measure("rival: JSON nodes", 15, () =>
        {
            foreach (var text in json.Values)
            {
                // JSON nodes are created when they are first read, so this reads all of them.
                NetMeasures.Touch(JsonNode.Parse(text));
            }
        });
        Lookups(Load(templates));
    }

    private static Storage Load(Dictionary<string, byte[]> templates)
    {
        var storage = new Storage();
        foreach (var (identifier, bytes) in templates)
        {
            storage.AddFileBinary(identifier, bytes);
        }

        return storage;
    }

    private static void Lookups(Storage storage)
    {
        const int Count = 1_000_000;
        storage.GetPhrase("code 7");
        var before = GC.GetAllocatedBytesForCurrentThread();
        var started = Stopwatch.GetTimestamp();
        for (var i = 0; i < Count; i++)
        {
            _ = storage.Cards[7].CardType2;
            _ = storage.GetPhrase("code 7");
        }

        // Read the number of allocated bytes before printing, because printing allocates memory too.
        var allocated = GC.GetAllocatedBytesForCurrentThread() - before;
        var elapsed = Stopwatch.GetElapsedTime(started);
        Console.WriteLine($"{"card, reference, phrase",-24}{elapsed.TotalNanoseconds / Count,8:0} ns, "
            + $"{allocated} bytes for {Count} lookups");
    }

    /// <summary>Prints the median time of the runs, because other work on the machine disturbs some of them.</summary>
    private static void Measure(string name, int runs, Action work)
    {
        var times = new double[runs];
        for (var i = 0; i < runs; i++)
        {
            var started = Stopwatch.GetTimestamp();
            work();
            times[i] = Stopwatch.GetElapsedTime(started).TotalMilliseconds;
        }

        Array.Sort(times);
        Console.WriteLine($"{name,-24}{times[runs / 2],8:0.0} ms");
    }

    private static JsonNode ToJson(Amf value)
    {
        switch (value.GetAmfType())
        {
            case AmfType.Array when value.AssocSize() > 0:
                return new JsonObject(value.Content.Select(entry => KeyValuePair.Create(entry.Key, (JsonNode?)ToJson(entry.Value))));
            case AmfType.Array:
                return new JsonArray([.. value.ToList().Select(ToJson)]);
            case AmfType.String:
                return value.StringValue();
            default:
                return value.DoubleValue();
        }
    }
}
