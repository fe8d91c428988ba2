using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Scenes;

namespace Kesh.Client.Ui.Lists;

/// <summary>A kind of row in a list, with its role, template and length.</summary>
public sealed class ScrollerItemReference : BaseReference<ScrollerItemRole>
{
    private string? _identifier;

    public required Template Template { get; init; }

    /// <summary>Default length of a row along the list, in units; 0 if the rows fit their content.</summary>
    public required float Size { get; set; }

    /// <summary>
    /// Whether each row is as long as its content. This is slower, because the list also fills rows to measure them.
    /// </summary>
    public bool FitsContent { get; set; }

    /// <summary>Whether a row fills a whole line, even if the list has several columns.</summary>
    public bool FillsLine { get; init; }

    internal string Identifier => _identifier ??= Role.ToString();
}
