namespace Kesh.Client.Ui.Views;

public static class PlayerText
{
    /// <summary>
    /// Prepares a text by a player, such as their name, for use inside a rich text. Tags that the player wrote are
    /// shown as plain text.
    /// </summary>
    // A carriage return is never drawn. If it follows the "<", the text isn't read as a tag.
    public static string Literal(string? text) => text?.Replace("<", "<\r") ?? "";
}
