namespace Kesh.Client.Ui.Screens;

/// <summary>The texts of an alert, and what happens after it has closed.</summary>
public sealed class AlertContext
{
    public AlertContext()
    {
    }

    public AlertContext(string? title, string? description, Action? onClose)
    {
        Title = title;
        Description = description;
        OnClose = onClose;
    }

    /// <summary>The heading; null or empty if there is none.</summary>
    public string? Title { get; set; }

    public string? Description { get; set; }

    public Action? OnClose { get; set; }

    /// <summary>
    /// Called when the player presses the alert's button, before the alert closes. Not called if the alert closes for
    /// another reason, for example because its scene ends.
    /// </summary>
    public Action? OnRead { get; set; }
}
