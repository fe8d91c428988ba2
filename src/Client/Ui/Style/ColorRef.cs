using Kesh.Client.Ui.Roles;
using Kesh.Engine.Drawing;

namespace Kesh.Client.Ui.Style;

/// <summary>A colour that is defined by its role in the palette, or a fixed one.</summary>
public sealed class ColorRef(Palette? palette, Rgba color = default)
{
    public ColorRole Role { get; private set; }

    public Rgba Value => GetColor(Role);

    public IEnumerable<ColorRole> Roles => palette?.Roles ?? [ColorRole.Unknown];

    /// <summary>Changes the role, but doesn't update any UI element.</summary>
    public void SetColor(ColorRole role) => Role = role;

    public Rgba GetColor(ColorRole role) => role != ColorRole.Unknown && palette != null
        ? palette.GetColor(role)
        : color == default ? Rgba.White : color;
}
