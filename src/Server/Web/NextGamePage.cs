namespace Kesh.Server.Web;

/// <summary>Simple web page for the game that maintenance notices recommend, until there is one.</summary>
internal static class NextGamePage
{
    public static WebAnswer Answer() => WebAnswer.Page(
        "Our next game · Наша следующая игра",
        """
        <p>It's still in the oven, and nobody opens the door before it has risen. This page keeps its place on the table.</p>
        <p>Она ещё в печи, а пока не поднялась, дверцу не открывают. Эта страница держит ей место на столе.</p>
        """);
}
