using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Kesh.Core.Amf3;

namespace Kesh.Server.Commands.Fights;

/// <summary>Tells whether two messages bring the same result of a fight.</summary>
internal static class ResultFingerprint
{
    /// <summary>The same for equal results, whether a number came as an integer or as a double.</summary>
    public static string Of(Amf request)
    {
        var text = new StringBuilder();
        foreach (var (key, value) in request.Content)
        {
            if (key is not ("sq" or "rc"))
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
