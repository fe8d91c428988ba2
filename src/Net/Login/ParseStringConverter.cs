/*
 * Accepts a 64-bit integer in several JSON forms but writes only the string form, so a 7 that was
 * read as a number is written as "7".
 */
using System.Globalization;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>
/// Converts 64-bit integers that are sent as decimal strings. Also reads plain numbers, and null as 0.
/// </summary>
public sealed class ParseStringConverter : JsonConverter<long>
{
    /// <summary>
    /// Passes a JSON null to Read, which returns 0.
    /// </summary>
    public override bool HandleNull => true;

    public override long Read(ref Utf8JsonReader reader, Type typeToConvert, JsonSerializerOptions options)
    {
        switch (reader.TokenType)
        {
            case JsonTokenType.Null:
                return 0;
            // A fraction such as 1.5 or a number beyond 64 bits fails this test and ends in the
            // exception below.
            case JsonTokenType.Number when reader.TryGetInt64(out var number):
                return number;
            // Allows a sign and surrounding spaces, so " -42 " gives -42. Empty text throws.
            case JsonTokenType.String when long.TryParse(
                reader.GetString(), NumberStyles.Integer, CultureInfo.InvariantCulture, out var number):
                return number;
            default:
                throw new JsonException("Cannot unmarshal type long");
        }
    }

    public override void Write(Utf8JsonWriter writer, long value, JsonSerializerOptions options) =>
        writer.WriteStringValue(value.ToString(CultureInfo.InvariantCulture));
}
