using System.Text;

namespace Kesh.Server.Web;

/// <summary>The pages of the game's communities, as long as these have no home elsewhere.</summary>
internal static class MeetingPage
{
    private static readonly Dictionary<string, string> Titles = new()
    {
        ["yard"] = "The Yard · Двор",
        ["chatter"] = "Chatter · Болтовня",
    };

    public static WebAnswer Answer(string name) => Titles.TryGetValue(name, out var title)
        ? new WebAnswer(200, "text/html; charset=utf-8", Encoding.UTF8.GetBytes(
            $"""
            <!doctype html>
            <meta charset="utf-8">
            <meta name="viewport" content="width=device-width">
            <title>{title}</title>
            <body style="font: 20px sans-serif; background: #fdf1d8; color: #4a2c1a; max-width: 34em; margin: 4em auto; padding: 0 1em">
            <h1>{title}</h1>
            <p>The table is laid, and the kettle is on. The neighbours haven't moved in yet: this page keeps their seats.</p>
            <p>Стол накрыт, чайник на плите. Соседи ещё не переехали: эта страница занимает им места.</p>
            """))
        : WebAnswer.NotFound;
}
