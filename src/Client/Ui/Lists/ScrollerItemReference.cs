using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Scenes;

namespace Kesh.Client.Ui.Lists;

/// <summary>The template of a list's cells of one role.</summary>
public sealed class ScrollerItemReference : BaseReference<ScrollerItemRole>
{
    private string? _identifier;

    public required Template Template { get; init; }

    /// <summary>The template's length along the list.</summary>
    public required float Size { get; set; }

    /// <summary>Each row is as long as its own content; what it shows is filled in once more for that.</summary>
    public bool FitsContent { get; set; }

    /// <summary>Shares its line with no other row.</summary>
    public bool FillsLine { get; init; }

    internal string Identifier => _identifier ??= Role.ToString();
}
