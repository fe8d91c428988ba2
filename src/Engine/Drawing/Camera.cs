using System.Numerics;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Drawing;

/// <summary>
/// Shows the part of the world around its node, without rotation. <see cref="HalfHeight"/> is half the height of that
/// part, in world units.
/// </summary>
public sealed class Camera : Component
{
    private float _halfHeight = 5f;

    public float HalfHeight
    {
        get => _halfHeight;
        set => SetShown(ref _halfHeight, Math.Max(value, 1e-4f));
    }

    /// <summary>Transforms world units to window pixels.</summary>
    public Matrix3x2 View
    {
        get
        {
            var stage = Stage;
            var scale = PixelsPerUnit;
            var center = Node.WorldPosition;
            return new Matrix3x2(
                scale, 0f, 0f, scale, (stage.Size.X / 2f) - (center.X * scale), (stage.Size.Y / 2f) - (center.Y * scale));
        }
    }

    public float PixelsPerUnit => Math.Max(Stage.Size.Y, 1f) / (2f * _halfHeight);

    public Vector2 WorldToScreen(Vector2 world) => Vector2.Transform(world, View);

    public Vector2 ScreenToWorld(Vector2 screen)
    {
        var view = View;
        return new Vector2((screen.X - view.M31) / view.M11, (screen.Y - view.M32) / view.M22);
    }

    protected override void OnEnable() => Stage.Camera ??= this;

    protected override void OnDisable()
    {
        if (Node.LastStage is { } stage && stage.Camera == this)
        {
            stage.Camera = null;
        }
    }
}
