namespace Kesh.Client.Ui.Screens;

/// <summary>What the alert says, and what happens once it has closed.</summary>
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

    /// <summary>Without one the alert has no heading.</summary>
    public string? Title { get; set; }

    public string? Description { get; set; }

    public Action? OnClose { get; set; }
}
