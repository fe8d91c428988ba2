using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Kesh.Core.Amf3;

namespace Kesh.Server.Game;

/// <summary>Ids for the commands that games save on disk, made from the commands' content.</summary>
internal static class Fingerprint
{
    /// <summary>
    /// Returns the same text for commands whose own fields have the same values in the same order. The command's name,
    /// its number, the last player state that the game knew and the version of its content are left out. It doesn't
    /// matter whether a value was sent as an integer or as a double.
    /// </summary>
    /// <remarks>The text must never change, because it is saved with the answers to these commands.</remarks>
    public static string Of(Amf request)
    {
        var text = new StringBuilder();
        foreach (var (key, value) in request.Content)
        {
            if (key is not ("sq" or "rc" or "state" or "v"))
            {
                text.Append(key).Append('=');
                Describe(value, text);
            }
        }

        return Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(text.ToString())));
    }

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
