using Kesh.Engine.Drawing;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Style;

/// <summary>A way to draw pictures and texts: how far they turn into one colour, and how solid they are.</summary>
public sealed record GraphicMaterial(string Name, Rgba FillColor, float FillPhase = 0f, float Opacity = 1f)
{
    public static readonly GraphicMaterial Plain = new("plain", Rgba.White);

    public void ApplyTo(Graphic graphic) =>
        (graphic.FillColor, graphic.FillPhase, graphic.Opacity) = (FillColor, FillPhase, Opacity);
}
