using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Kesh.Core.Amf3;

namespace Kesh.Server.Game;

/// <summary>Fingerprints for recognising commands that are sent again.</summary>
internal static class Fingerprint
{
    /// <summary>
    /// Returns the same text for commands whose own fields have the same values in the same order. The command's name,
    /// its number and the last player state that the game knew are left out. It doesn't matter whether a value was sent
    /// as an integer or as a double.
    /// </summary>
    public static string Of(Amf request)
    {
        var text = new StringBuilder();
        foreach (var (key, value) in request.Content)
        {
            if (key is not ("sq" or "rc" or "state"))
            {
                text.Append(key).Append('=');
                Describe(value, text);
            }
        }

        return Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(text.ToString())));
    }

    /// <summary>
    /// Like <see cref="Of"/>, but includes the last state that the game knew. This helps to tell a repeated command
    /// from a new one with the same content.
    /// </summary>
    public static string OfMoment(Amf request) => string.Create(CultureInfo.InvariantCulture, $"{Of(request)} {request.GetDouble("state")}");

    private static void Describe(Amf value, StringBuilder text)
    {
        if (value.GetAmfType() is AmfType.Integer or AmfType.Double)
        {
            text.Append(value.DoubleValue().ToString("R", CultureInfo.InvariantCulture)).Append(';');
            return;
        }

        if (!value.IsArray())
        {
            text.Append('"').Append(value.StringValue()).Append("\";");
            return;
        }

        text.Append('[');
        foreach (var (key, child) in value)
        {
            text.Append(key).Append('=');
            Describe(child, text);
        }

        text.Append(']');
    }
}
