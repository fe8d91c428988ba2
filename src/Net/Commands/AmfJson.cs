/*
 * Both directions walk the tree recursively, choosing a case by the kind of each value. JSON has
 * only one number type, so the difference between integer and double lives in the spelling of the
 * number. FromDouble ensures a point or an exponent in the text and FromNumber looks for it, so
 * the two must change together.
 */
using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using Kesh.Core.Amf3;

namespace Kesh.Net.Commands;

/// <summary>
/// Converts AMF values to JSON and back, for the log and for saving them on the device. Integers and doubles stay
/// distinct.
/// </summary>
public static class AmfJson
{
    public static JsonNode? ToJson(Amf value)
    {
        switch (value.GetAmfType())
        {
            case AmfType.True or AmfType.False:
                return value.BoolValue();
            case AmfType.Integer:
                return value.IntValue();
            case AmfType.Double:
                return FromDouble(value.DoubleValue());
            case AmfType.String:
                return value.StringValue();
            // Only an array with named keys becomes an object. An empty array falls through to the
            // next case and becomes [].
            case AmfType.Array when value.AssocSize() > 0:
                var map = new JsonObject();
                foreach (var (key, child) in value.Content)
                {
                    map[key] = ToJson(child);
                }

                return map;
            case AmfType.Array:
                return new JsonArray([.. value.ToList().Select(ToJson)]);
            // Other types are lost here: they become null, which FromJson turns into a plain new
            // Amf.
            default:
                return null;
        }
    }

    public static Amf FromJson(JsonNode? json)
    {
        switch (json)
        {
            case JsonObject map:
                var keyed = Amf.NewArray();
                foreach (var (key, child) in map)
                {
                    keyed[key] = FromJson(child);
                }

                return keyed;
            case JsonArray list:
                var dense = Amf.NewArray();
                foreach (var child in list)
                {
                    dense.Add(FromJson(child));
                }

                return dense;
            case JsonValue value when value.GetValueKind() == JsonValueKind.String:
                return value.GetValue<string>();
            case JsonValue value when value.GetValueKind() == JsonValueKind.Number:
                return FromNumber(value.ToJsonString());
            case JsonValue value:
                return Amf.Parse(value.GetValueKind() == JsonValueKind.True);
            default:
                return new Amf();
        }
    }

    /// <summary>
    /// Takes the JSON text, because only the text tells 5 from 5.0. AllowLeadingSign permits no
    /// point or exponent, so "5" gives an integer, while "5.0" and "1E+20" go on to the double. So
    /// does 3000000000, which is too large for an int.
    /// </summary>
    private static Amf FromNumber(string text)
    {
        if (int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var number))
        {
            return number;
        }

        return double.Parse(text, CultureInfo.InvariantCulture);
    }

    /// <summary>
    /// Writes whole numbers so that they come back as doubles, for example as 5.0. Infinity and NaN become null,
    /// because JSON can't express them.
    /// </summary>
    private static JsonNode? FromDouble(double number)
    {
        // "R" writes 5.0 as "5", which needs the added ".0", but 1E+20 already has its "E", and a
        // suffix there would make invalid JSON.
        var text = number.ToString("R", CultureInfo.InvariantCulture);
        return double.IsFinite(number) ? JsonNode.Parse(text.AsSpan().ContainsAny(".E") ? text : text + ".0") : null;
    }
}
