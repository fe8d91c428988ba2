using Kesh.Engine.Tree;

namespace Kesh.Engine.Drawing;

/// <summary>A component that shows pictures, texts or shapes, with the values that change how they look.</summary>
public abstract class Visual : Component
{
    private Rgba _color = Rgba.White;
    private float _opacity = 1f;
    private float _fillPhase;
    private Rgba _fillColor = Rgba.White;

    public Rgba Color
    {
        get => _color;
        set => SetShown(ref _color, value);
    }

    public float Opacity
    {
        get => _opacity;
        set => SetShown(ref _opacity, Math.Clamp(value, 0f, 1f));
    }

    /// <summary>How much the fill colour covers the picture: 0 shows the picture, and 1 only its shape.</summary>
    public float FillPhase
    {
        get => _fillPhase;
        set => SetShown(ref _fillPhase, Math.Clamp(value, 0f, 1f));
    }

    public Rgba FillColor
    {
        get => _fillColor;
        set => SetShown(ref _fillColor, value);
    }

    /// <summary>The colour to draw with, which includes the opacity.</summary>
    protected virtual Rgba ShownColor => _opacity == 1f ? _color : _color with { A = (byte)((_color.A * _opacity) + 0.5f) };

    /// <summary>
    /// The fill colour, or the default value while nothing is filled. Pictures without a fill thus have equal values
    /// and can be drawn together.
    /// </summary>
    protected Rgba ShownFillColor => _fillPhase > 0f ? _fillColor : default;

    /// <summary>
    /// Sets <see cref="FillPhase"/> if the name is "_FillPhase", or <see cref="Opacity"/> if it is "_Alpha". Returns
    /// false for any other name.
    /// </summary>
    public bool SetMaterialValue(string name, float value)
    {
        switch (name)
        {
            case "_FillPhase":
                FillPhase = value;
                return true;
            case "_Alpha":
                Opacity = value;
                return true;
            default:
                return false;
        }
    }
}
