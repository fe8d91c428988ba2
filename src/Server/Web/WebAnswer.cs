/*
 * Holds a complete answer as status, content type and body bytes, with factories for the common
 * kinds. Text that arrives as a string is encoded as UTF-8 here, while byte arrays are kept
 * without copying, so callers must not change them afterwards. Page wraps an HTML fragment in a
 * full document.
 */
using System.Text;

namespace Kesh.Server.Web;

/// <summary>An answer to a web request.</summary>
public readonly record struct WebAnswer(int Status, string ContentType, byte[] Body)
{
    /// <summary>
    /// The text must already be serialized JSON; nothing checks it. Errors sent this way also have
    /// status 200.
    /// </summary>
    public static WebAnswer Json(string text) => new(200, "application/json", Encoding.UTF8.GetBytes(text));

    public static WebAnswer Bytes(byte[] body) => new(200, "application/octet-stream", body);

    /// <param name="body">UTF-8 text.</param>
    public static WebAnswer Text(byte[] body) => new(200, "text/plain; charset=utf-8", body);

    /// <param name="title">Also shown as the page's heading.</param>
    /// <param name="body">HTML.</param>
    public static WebAnswer Page(string title, string body) => new(200, "text/html; charset=utf-8", Encoding.UTF8.GetBytes(
        $"""
        <!doctype html>
        <meta charset="utf-8">
        <meta name="viewport" content="width=device-width">
        <title>{title}</title>
        <body style="font: 20px sans-serif; background: #fdf1d8; color: #4a2c1a; max-width: 34em; margin: 4em auto; padding: 0 1em">
        <h1>{title}</h1>
        {body}
        """));

    /// <summary>
    /// The empty body gives a content length of 0.
    /// </summary>
    public static WebAnswer NotFound => new(404, "text/plain", []);

    public static WebAnswer Forbidden => new(403, "text/plain", []);
}
