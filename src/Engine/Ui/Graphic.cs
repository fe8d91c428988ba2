using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui;

/// <summary>
/// Something visible that fills a rectangle and catches touches. A graphic of its own kind overrides
/// <see cref="Draw(DrawList, in DrawScope, UiRect)"/> and adds quads there.
/// </summary>
public abstract class Graphic : Component, IDrawn
{
    private Rgba _color = Rgba.White;
    private Rgba _tint = Rgba.White;
    private float _opacity = 1f;
    private float _fillPhase;
    private Rgba _fillColor = Rgba.White;

    public Rgba Color
    {
        get => _color;
        set => SetShown(ref _color, value);
    }

    /// <summary>Multiplied with the colour: a control shows its state by it and leaves the colour alone.</summary>
    public Rgba Tint
    {
        get => _tint;
        set => SetShown(ref _tint, value);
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

    public float Opacity
    {
        get => _opacity;
        set => SetShown(ref _opacity, Math.Clamp(value, 0f, 1f));
    }

    /// <summary>Whether it keeps touches from what lies behind it.</summary>
    public bool IsTouchable { get; set; } = true;

    /// <summary>What is drawn: colour, tint and opacity together.</summary>
    protected Rgba ShownColor => new(
        (byte)(_color.R * _tint.R / 255), (byte)(_color.G * _tint.G / 255), (byte)(_color.B * _tint.B / 255),
        (byte)((_color.A * _tint.A / 255f * _opacity) + 0.5f));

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

    public void Draw(DrawList list, in DrawScope scope)
    {
        if (Node.Rect is { } rect)
        {
            Draw(list, scope, rect);
        }
    }

    protected abstract void Draw(DrawList list, in DrawScope scope, UiRect rect);

    /// <summary>Adds an upright piece, in the node's own units, with the graphic's colours.</summary>
    protected void Add(DrawList list, in DrawScope scope, TexturePage? page, in Box place, in Box uv) => list.Add(
        page, place.Min, place.Max, uv.Min, uv.Max, Node.WorldMatrix, scope, ShownColor, _fillPhase, _fillPhase > 0f ? _fillColor : default);
}

/// <summary>Catches touches without showing anything.</summary>
public sealed class TouchArea : Graphic
{
    protected override void Draw(DrawList list, in DrawScope scope, UiRect rect)
    {
    }
}
