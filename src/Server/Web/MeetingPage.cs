/*
 * Serves a placeholder page for each community name in a fixed table, and a 404 answer for other
 * names. The pages differ only in their title.
 */
namespace Kesh.Server.Web;

/// <summary>Simple web pages for the game's communities, until the communities have real ones.</summary>
internal static class MeetingPage
{
    private static readonly Dictionary<string, string> Titles = new()
    {
        ["yard"] = "The Yard · Двор",
        ["chatter"] = "Chatter · Болтовня",
    };

    /// <summary>
    /// The lookup is case-sensitive: "yard" finds its page, "Yard" gets 404.
    /// </summary>
    public static WebAnswer Answer(string name) => Titles.TryGetValue(name, out var title)
        ? WebAnswer.Page(
            title,
            """
            <p>The table is laid, and the kettle is on. The neighbours haven't moved in yet: this page keeps their seats.</p>
            <p>Стол накрыт, чайник на плите. Соседи ещё не переехали: эта страница занимает им места.</p>
            """)
        : WebAnswer.NotFound;
}
