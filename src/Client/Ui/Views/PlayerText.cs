namespace Kesh.Client.Ui.Views;

public static class PlayerText
{
    /// <summary>
    /// Makes a name or text that a player wrote safe for use in a rich text. Tags in it are shown as they are.
    /// </summary>
    // A carriage return is never drawn. If it follows the "<", the text isn't read as a tag.
    public static string Literal(string? text) => text?.Replace("<", "<\r") ?? "";
}
