/*
 * Holds the changes that a state can make to pictures, texts, alpha groups and palette colours.
 * StateProcessor skips a description whose IsEmpty is true and calls the public Apply of the
 * others; the base class then hands the non-null target to the protected Apply here and returns a
 * duration of 0, so these changes add nothing to the state's length. Where a class takes an
 * impact, that value selects the one property to write and which of the init values is read.
 * Describe makes the same choice for the developer text, so a new impact needs a branch in both
 * methods.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Style;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Drawing;
using Kesh.Engine.Text;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.States;

public enum AlphaGroupImpactType { SetAlpha, SetInteractable }

/// <summary>
/// Only the value that belongs to the impact is used: with SetAlpha, interactable is ignored, and
/// with SetInteractable, alpha is. The target's other property keeps whatever an earlier state gave
/// it.
/// </summary>
public sealed class AlphaGroupDescription(AlphaGroup? group, AlphaGroupImpactType impact, float alpha = 1f, bool interactable = true)
    : StateDescription<AlphaGroup>(group)
{
    public override StateDescriptionTargetType Type => StateDescriptionTargetType.AlphaGroup;

    protected override void Apply(AlphaGroup target, ReferenceView view)
    {
        if (impact == AlphaGroupImpactType.SetAlpha)
        {
            target.Alpha = alpha;
        }
        else
        {
            target.Interactable = interactable;
        }
    }

    protected override string Describe() => impact == AlphaGroupImpactType.SetAlpha
        ? $"{Name} set alpha {alpha}"
        : $"{Name} set interactible {interactable}";
}

public enum ImageImpactType { SetEnabled, SetSprite, SetColor, SetMaterialFloatValue }

/// <summary>Changes one property of a picture.</summary>
public sealed class ImageDescription(Image? image, ImageImpactType impact) : StateDescription<Image>(image)
{
    public bool ImageEnabled { get; init; }

    /// <summary>
    /// May be null. Apply then assigns null to the picture, and Describe leaves the name blank.
    /// </summary>
    public Sprite? ImageSetSprite { get; init; }

    public Rgba ImageSetColor { get; init; }

    public string ImageSetMaterialFloatParam { get; init; } = "";

    public float ImageSetMaterialFloatValue { get; init; }

    public override StateDescriptionTargetType Type => StateDescriptionTargetType.Image;

    protected override void Apply(Image target, ReferenceView view)
    {
        // There is no default case, so an impact outside the enum changes nothing, and Describe
        // reports it as "undefined".
        switch (impact)
        {
            case ImageImpactType.SetEnabled:
                target.Enabled = ImageEnabled;
                break;
            case ImageImpactType.SetSprite:
                target.Sprite = ImageSetSprite;
                break;
            case ImageImpactType.SetColor:
                target.Color = ImageSetColor;
                break;
            case ImageImpactType.SetMaterialFloatValue:
                target.SetMaterialValue(ImageSetMaterialFloatParam, ImageSetMaterialFloatValue);
                break;
        }
    }

    protected override string Describe() => impact switch
    {
        ImageImpactType.SetEnabled => $"{Name} set {(ImageEnabled ? "enabled" : "disabled")}",
        ImageImpactType.SetSprite => $"{Name} set sprite {ImageSetSprite?.Name}",
        ImageImpactType.SetColor => $"{Name} set color {ImageSetColor}",
        ImageImpactType.SetMaterialFloatValue => $"{Name} set material float {ImageSetMaterialFloatParam} {ImageSetMaterialFloatValue}",
        _ => "undefined",
    };
}

public sealed class GraphicDescription(Graphic? graphic, GraphicMaterial? material) : StateDescription<Graphic>(graphic)
{
    public override StateDescriptionTargetType Type => StateDescriptionTargetType.Graphic;

    /// <summary>
    /// Without a material, the plain one is applied instead of nothing: white fill, phase 0,
    /// opacity 1. A state can therefore undo the material of an earlier state by naming none,
    /// although Describe then says "null".
    /// </summary>
    protected override void Apply(Graphic target, ReferenceView view) => (material ?? GraphicMaterial.Plain).ApplyTo(target);

    protected override string Describe() => $"{Name} set material {material?.Name ?? "null"}";
}

public enum RichTextImpactType { SetColor, SetPhrase, SetFontSize, SetHorizontalAlignment, SetFont, SetMaxFontSize }

/// <summary>Changes one property of a text.</summary>
public sealed class TextDescription(Label? text, RichTextImpactType impact) : StateDescription<Label>(text)
{
    public Rgba RichTextColor { get; init; }

    public string RichTextPhraseCode { get; init; } = "";

    /// <summary>
    /// Read by both SetFontSize and SetMaxFontSize; the impact decides which meaning it has.
    /// </summary>
    public float RichTextFontSize { get; init; }

    public string RichTextFont { get; init; } = FontLibrary.Regular;

    public TextAlign RichTextHorizontalAlignment { get; init; }

    public override StateDescriptionTargetType Type => StateDescriptionTargetType.RichText;

    protected override void Apply(Label target, ReferenceView view)
    {
        switch (impact)
        {
            case RichTextImpactType.SetColor:
                target.Color = RichTextColor;
                break;
            case RichTextImpactType.SetPhrase:
                // The phrase is looked up through the view each time the state is applied, so only
                // its code is stored here.
                target.Text = view.GetPhrase(RichTextPhraseCode);
                break;
            case RichTextImpactType.SetFontSize:
                // WithSize writes MaxSize as well as Size, so the order of changes matters. From
                // size 40 and maximum 60, SetFontSize 30 gives 30 and 30; a following
                // SetMaxFontSize 50 gives 30 and 50. In the reverse order, the maximum of 50 is
                // lost and both end at 30.
                target.Style = StyleSheet.WithSize(target.Style, RichTextFontSize);
                break;
            case RichTextImpactType.SetMaxFontSize:
                target.Style = target.Style with { MaxSize = RichTextFontSize };
                break;
            case RichTextImpactType.SetHorizontalAlignment:
                target.Style = target.Style with { Align = RichTextHorizontalAlignment };
                break;
            case RichTextImpactType.SetFont:
                target.Style = target.Style with { Font = RichTextFont };
                break;
        }
    }

    protected override string Describe() => impact switch
    {
        RichTextImpactType.SetColor => $"{Name} set color {RichTextColor}",
        RichTextImpactType.SetPhrase => $"{Name} set phrase {RichTextPhraseCode}",
        RichTextImpactType.SetFontSize => $"{Name} set font size {RichTextFontSize}",
        RichTextImpactType.SetMaxFontSize => $"{Name} set max font size {RichTextFontSize}",
        RichTextImpactType.SetHorizontalAlignment => $"{Name} set h.align {RichTextHorizontalAlignment}",
        RichTextImpactType.SetFont => $"{Name} set font {RichTextFont}",
        _ => "undefined",
    };
}

/// <summary>Changes the palette colour of a text or picture.</summary>
public sealed class ColorDescription(PaletteColor? color, ColorRole role) : StateDescription<PaletteColor>(color)
{
    /// <summary>
    /// Anything but a TextColor counts as ImageColor, including a missing target.
    /// </summary>
    public override StateDescriptionTargetType Type =>
        Target is TextColor ? StateDescriptionTargetType.TextColor : StateDescriptionTargetType.ImageColor;

    /// <summary>
    /// SetColorByRole stores the role and then repaints. With ColorRole.Unknown the role is stored,
    /// but the control keeps the colour that it shows.
    /// </summary>
    protected override void Apply(PaletteColor target, ReferenceView view) => target.SetColorByRole(role);

    protected override string Describe() => $"{Name} set color {role}";
}
