using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Kesh.Core.Amf3;

namespace Kesh.Server.Game;

/// <summary>Tells whether two commands say the same, whatever their numbers and whatever the game had heard before.</summary>
internal static class Fingerprint
{
    /// <summary>The same for equal commands, whether a number came as an integer or as a double.</summary>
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

    /// <summary>The same only for one command that comes again: it names the same state of the player.</summary>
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
