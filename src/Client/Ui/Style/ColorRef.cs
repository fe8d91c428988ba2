using Kesh.Client.Ui.Roles;
using Kesh.Engine.Drawing;

namespace Kesh.Client.Ui.Style;

/// <summary>A colour of the palette by its role, or a plain one.</summary>
public sealed class ColorRef(Palette? palette, Rgba color = default)
{
    public ColorRole Role { get; private set; }

    public Rgba Value => GetColor(Role);

    public IEnumerable<ColorRole> Roles => palette?.Roles ?? [ColorRole.Unknown];

    /// <summary>Repaints nothing.</summary>
    public void SetColor(ColorRole role) => Role = role;

    public Rgba GetColor(ColorRole role) => role != ColorRole.Unknown && palette != null
        ? palette.GetColor(role)
        : color == default ? Rgba.White : color;
}
