/*
 * Reads and writes a JSON array by passing each element to one shared ParseStringConverter, so
 * both converters accept and write numbers in the same forms.
 */
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>
/// Converts lists of 64-bit integers. Each number is sent as a decimal string, as with
/// <see cref="ParseStringConverter"/>.
/// </summary>
public sealed class DecodeArrayConverter : JsonConverter<List<long>>
{
    private static readonly ParseStringConverter Element = new();

    public override List<long> Read(ref Utf8JsonReader reader, Type typeToConvert, JsonSerializerOptions options)
    {
        if (reader.TokenType != JsonTokenType.StartArray)
        {
            throw new JsonException("A list of numbers was expected");
        }

        var list = new List<long>();
        // Starts on the opening bracket and must stop on the closing one, where the serializer
        // expects a converter to end.
        while (reader.Read() && reader.TokenType != JsonTokenType.EndArray)
        {
            // A null element becomes 0: ["5", null, 7] gives 5, 0, 7.
            list.Add(Element.Read(ref reader, typeof(long), options));
        }

        return list;
    }

    public override void Write(Utf8JsonWriter writer, List<long> value, JsonSerializerOptions options)
    {
        writer.WriteStartArray();
        foreach (var number in value)
        {
            Element.Write(writer, number, options);
        }

        writer.WriteEndArray();
    }
}
