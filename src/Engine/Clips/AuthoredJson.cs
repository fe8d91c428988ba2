using System.Text.Json;
using System.Text.Json.Nodes;

namespace Kesh.Engine.Clips;

/// <summary>Reads JSON that people write by hand, with comments and trailing commas.</summary>
internal static class AuthoredJson
{
    private static readonly JsonDocumentOptions Options = new()
    {
        CommentHandling = JsonCommentHandling.Skip,
        AllowTrailingCommas = true,
        AllowDuplicateProperties = false,
    };

    public static JsonObject Parse(string text) =>
        JsonNode.Parse(text, documentOptions: Options) as JsonObject ?? throw new FormatException("should be a JSON object");

    /// <exception cref="FormatException">The text is invalid. The message says why.</exception>
    public static T Read<T>(string text, Func<JsonObject, T> read)
    {
        try
        {
            return read(Parse(text));
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException)
        {
            throw new FormatException(error.Message, error);
        }
    }
}
