using System.Text;
using System.Text.RegularExpressions;
using System.Xml;

namespace Kesh.Engine.Art;

/// <summary>
/// Reads SVG files for the SVG library. The library could read the drawings inside a drawing itself, but only with a
/// time limit, and it would show a box with a cross instead of reporting an error.
/// </summary>
public static partial class DrawingText
{
    /// <summary>Maximum nesting depth of drawings. Guards against a drawing that shows itself.</summary>
    private const int MaxDepth = 8;

    private static readonly XmlReaderSettings Safe = new() { DtdProcessing = DtdProcessing.Ignore, XmlResolver = null };

    /// <summary>
    /// Returns a drawing that contains the drawings it shows. For example, a portrait shows the drawing of its unit.
    /// </summary>
    /// <param name="isChecked">Whether to check that the drawings inside this one are valid XML.</param>
    /// <exception cref="FormatException">A drawing inside this one can't be read.</exception>
    public static string Read(string path, bool isChecked = true) => Read(path, isChecked, 0);

    private static string Read(string path, bool isChecked, int depth)
    {
        var text = File.ReadAllText(path);
        return text.Contains("<image", StringComparison.Ordinal)
            ? ImageLink().Replace(text, link => link.Groups[1] + Embed(Path.Combine(Path.GetDirectoryName(path)!, link.Groups[2].Value), isChecked, depth + 1))
            : text;
    }

    private static string Embed(string path, bool isChecked, int depth)
    {
        try
        {
            var text = depth <= MaxDepth ? Read(path, isChecked, depth) : throw new FormatException("shows itself");
            if (isChecked)
            {
                using var reader = XmlReader.Create(new StringReader(text), Safe);
                while (reader.Read())
                {
                }
            }

            return $"data:image/svg+xml;base64,{Convert.ToBase64String(Encoding.UTF8.GetBytes(text))}";
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or XmlException)
        {
            throw new FormatException($"shows {path}, which can't be read: {error.Message}", error);
        }
    }

    [GeneratedRegex("(<image\\s[^>]*\\bhref=[\"'])(?!data:)([^\"']*)")]
    private static partial Regex ImageLink();
}
