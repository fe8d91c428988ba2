using System.Text;

namespace Kesh.Server.Web;

/// <summary>An answer to a web request.</summary>
public readonly record struct WebAnswer(int Status, string ContentType, byte[] Body)
{
    public static WebAnswer Json(string text) => new(200, "application/json", Encoding.UTF8.GetBytes(text));

    public static WebAnswer Bytes(byte[] body) => new(200, "application/octet-stream", body);

    /// <param name="body">In UTF-8.</param>
    public static WebAnswer Text(byte[] body) => new(200, "text/plain; charset=utf-8", body);

    public static WebAnswer NotFound => new(404, "text/plain", []);

    public static WebAnswer Forbidden => new(403, "text/plain", []);
}
