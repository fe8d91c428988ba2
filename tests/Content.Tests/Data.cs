/*
 * Turns JSON text into Amf values for the tests: Of parses the text, Convert walks the elements
 * recursively, and the result passes through Encode and Decode before the caller gets it.
 */
using System.Text.Json;
using Kesh.Core.Amf3;

namespace Kesh.Content.Tests;

/// <summary>Converts JSON to values as the server sends them. They are encoded and decoded once.</summary>
internal static class Data
{
    public static Amf Of(string json)
    {
        using var document = JsonDocument.Parse(json);
        return Amf.Decode(Convert(document.RootElement).Encode());
    }

    private static Amf Convert(JsonElement element)
    {
        // Objects and arrays both fill this container, by name or in order; for a plain value it
        // stays unused.
        var result = Amf.NewArray();
        switch (element.ValueKind)
        {
            case JsonValueKind.Object:
                foreach (var member in element.EnumerateObject())
                {
                    result[member.Name] = Convert(member.Value);
                }

                return result;
            case JsonValueKind.Array:
                foreach (var item in element.EnumerateArray())
                {
                    result.Add(Convert(item));
                }

                return result;
            default:
                // Whole numbers that fit 32 bits stay integers, as 3 does; 3.5 and 3000000000
                // become doubles.
                return Amf.Parse(element.ValueKind switch
                {
                    JsonValueKind.String => element.GetString(),
                    JsonValueKind.Number when element.TryGetInt32(out var number) => number,
                    JsonValueKind.Number => element.GetDouble(),
                    JsonValueKind.True => true,
                    JsonValueKind.False => false,
                    _ => null,
                });
        }
    }
}
