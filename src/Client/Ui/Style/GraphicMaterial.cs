using Kesh.Engine.Drawing;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Style;

/// <summary>How to draw a picture or text: how much a fill colour covers it, and how opaque it is.</summary>
public sealed record GraphicMaterial(string Name, Rgba FillColor, float FillPhase = 0f, float Opacity = 1f)
{
    public static readonly GraphicMaterial Plain = new("plain", Rgba.White);

    public void ApplyTo(Graphic graphic) =>
        (graphic.FillColor, graphic.FillPhase, graphic.Opacity) = (FillColor, FillPhase, Opacity);
}
