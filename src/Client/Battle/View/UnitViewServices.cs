using System.Numerics;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Pools;
using Kesh.Content.Facts;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;

namespace Kesh.Client.Battle.View;

/// <summary>Services and settings that all unit views of a battle share.</summary>
public sealed class UnitViewServices
{
    public required BattlegroundView Battleground { get; init; }

    public required SharedPool Pool { get; init; }

    public required BattleTemplates Templates { get; init; }

    public required CardShows Shows { get; init; }

    public Tweaks Tweaks { get; init; } = Tweaks.Instance;

    /// <summary>Whether the units make no sounds.</summary>
    public bool IsSilent { get; init; }

    /// <summary>Number of hit points between two lines of a health bar.</summary>
    public required int HpInCell { get; init; }

    /// <summary>Shows a short effect on the field.</summary>
    /// <param name="ground">Position on the ground, in world units.</param>
    /// <param name="size">Size relative to the drawing.</param>
    /// <param name="color">Colour by which those of the drawing are multiplied; null leaves them as they are.</param>
    public FxCacheObserver ShowFx(
        Template template, Vector2 ground, float size, SortingLayer layer = SortingLayer.Effects, int order = 0, Rgba? color = null)
    {
        var observer = Pool.GetFxObserver(template);
        var fx = observer.Node;
        fx.LocalPosition = ground;
        fx.LocalScale = new Vector2(Battleground.GetDepthScale(ground.Y) * size);

        // The pooled effect may have been turned or between the units before, or had another colour.
        fx.LocalRotation = 0f;
        var picture = fx.GetInChildren<Renderer>()!;
        (picture.Layer, picture.Order, picture.Color) = (layer, order, color ?? Rgba.White);
        return observer;
    }

    /// <summary>Shows a short effect whose drawing is turned around its middle.</summary>
    /// <param name="middle">Position of the drawing's middle, in world units.</param>
    public void ShowTurnedFx(Template template, Vector2 middle, float degrees)
    {
        var fx = Pool.GetFx(template);
        var picture = fx.GetInChildren<Renderer>()!;
        (picture.Layer, picture.Order, picture.Color) = (SortingLayer.Effects, 0, Rgba.White);
        fx.LocalScale = new Vector2(Battleground.GetDepthScale(middle.Y));
        fx.LocalRotation = degrees;
        fx.LocalPosition = middle - Vector2.TransformNormal(
            picture.Node.LocalPosition * fx.LocalScale, Matrix3x2.CreateRotation(float.DegreesToRadians(degrees)));
    }
}
