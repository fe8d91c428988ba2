using Kesh.Engine.Tree;

namespace Kesh.Engine.Drawing;

/// <summary>Something that shows pictures, and the values that change how they look.</summary>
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

    /// <summary>0 shows the picture, 1 only its shape in the fill colour.</summary>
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

    /// <summary>What is drawn: colour and opacity together.</summary>
    protected virtual Rgba ShownColor => _opacity == 1f ? _color : _color with { A = (byte)((_color.A * _opacity) + 0.5f) };

    /// <summary>Pictures without a fill are drawn together, whatever their fill colour would be.</summary>
    protected Rgba ShownFillColor => _fillPhase > 0f ? _fillColor : default;

    /// <summary>Sets a material value by the name that authored screens use; false when there is none of that name.</summary>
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
