using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Style;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Markup;

/// <summary>Reads the picture and colours of an element.</summary>
internal static class Face
{
    public static void Apply(ViewBuilder builder, Node node, MarkupElement element)
    {
        if (element.Name is "text" or "skeleton" or "pattern")
        {
            return;
        }

        if (element.Name == "image" || element.Has("sprite") || element.Has("color"))
        {
            var image = node.Add(new Image
            {
                Sprite = element["sprite"] is { } sprite ? builder.Picture(element, sprite) : null,
                Mode = element.Member<ImageMode>("mode"),
                KeepsAspect = element.Is("keep-aspect"),

                // By default, touches go through an "image" element, because it is only decoration.
                IsTouchable = element.Name != "image",
            });
            SetColor(builder, image, element);
        }
    }

    /// <summary>
    /// Sets the element's material and its colour. The colour is either fixed, such as "#78143c", or a role of the
    /// palette.
    /// </summary>
    public static void SetColor(ViewBuilder builder, Graphic graphic, MarkupElement element)
    {
        if (element["color"] is { } color)
        {
            if (color.StartsWith('#'))
            {
                graphic.Color = StyleSheet.ReadColor(element, color);
            }
            else
            {
                PaletteColorOf(builder, graphic).SetColorByRole(element.ReadMember<ColorRole>(color));
            }
        }

        if (element["material"] is { } material)
        {
            builder.Library.Files.Style.FindMaterial(element, material).ApplyTo(graphic);
        }
    }

    /// <summary>
    /// Returns the component that gives the graphic a colour of the palette. Adds the component if there is none yet.
    /// </summary>
    public static PaletteColor PaletteColorOf(ViewBuilder builder, Graphic graphic)
    {
        if (graphic.Node.Get<PaletteColor>() is { } known)
        {
            return known;
        }

        var color = new ColorRef(builder.Library.Files.Style.Palette, graphic.Color);
        return graphic.Node.Add<PaletteColor>(graphic is Label ? new TextColor(color) : new ImageColor(color));
    }

    public static Rgba ReadPlainColor(ViewBuilder builder, MarkupElement element, string text) => text.StartsWith('#')
        ? StyleSheet.ReadColor(element, text)
        : builder.Library.Files.Style.Palette.GetColor(element.ReadMember<ColorRole>(text));
}
