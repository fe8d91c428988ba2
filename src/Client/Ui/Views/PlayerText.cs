namespace Kesh.Client.Ui.Views;

public static class PlayerText
{
    /// <summary>A name or text from a player for use inside a rich text: its tags are shown instead of read.</summary>
    // A carriage return is never drawn, and no tag begins with one.
    public static string Literal(string? text) => text?.Replace("<", "<\r") ?? "";
}
