using Kesh.Client.Ui.Roles;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Style;

/// <summary>
/// Gives the text or picture on its node a colour of the palette. Without a role, the colour stays as it is.
/// </summary>
public abstract class PaletteColor(ColorRef color) : Component
{
    private Graphic? _control;

    public ColorRef Color => color;

    public IEnumerable<ColorRole> Roles => color.Roles;

    public void UpdateColor()
    {
        if (color.Role != ColorRole.Unknown && (_control ??= FindControl()) is { } control)
        {
            control.Color = color.Value;
        }
    }

    public void SetColorByRole(ColorRole role)
    {
        color.SetColor(role);
        UpdateColor();
    }

    protected abstract Graphic? FindControl();

    protected override void Awake() => UpdateColor();
}

public sealed class TextColor(ColorRef color) : PaletteColor(color)
{
    protected override Graphic? FindControl() => Node.Get<Label>();
}

public sealed class ImageColor(ColorRef color) : PaletteColor(color)
{
    protected override Graphic? FindControl() => Node.Get<Graphic>();
}
