using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Client.Battle.View;

public enum CameraMode
{
    FixedWidth,
    FixedHeight,
}

/// <summary>Places a camera so that it shows a whole rectangle of the world, whatever the window's shape.</summary>
public sealed class FieldCamera
{
    /// <summary>
    /// Width divided by height of the reference canvas. In wider windows, the rectangle is fitted to the height, in
    /// narrower ones to the width.
    /// </summary>
    private const float ReferenceAspect = 0.5622189f;

    private const float Zoom = 0.16f;

    /// <summary>
    /// Half of the free space above the rectangle, in world units. In the mode <c>FixedWidth</c>, it only moves the
    /// view up.
    /// </summary>
    public float PaddingTop { get; set; }

    public float PaddingBottom { get; set; }

    public float PaddingLeft { get; set; }

    public float PaddingRight { get; set; }

    /// <summary>The mode that the latest call of <see cref="Fit"/> has chosen.</summary>
    public CameraMode Mode { get; private set; }

    /// <summary>Offset of the camera while something shakes the ground.</summary>
    public Vector2 Shake { get; set; }

    /// <summary>Point in the world that the camera moves closer to.</summary>
    public Vector2 Focus { get; set; }

    /// <summary>
    /// How far the camera has moved closer to <see cref="Focus"/>, from 0 to 1; 0 shows the whole rectangle.
    /// </summary>
    public float Closeness { get; set; }

    /// <param name="widening">Width of the rectangle, as a multiple of the reference canvas's width.</param>
    public void Fit(Camera camera, Vector2 bottomLeft, Vector2 topRight, float widening)
    {
        var window = camera.Stage.Size;
        var field = Vector2.Abs(topRight - bottomLeft);
        if (window.X / window.Y > ReferenceAspect * widening)
        {
            Mode = CameraMode.FixedHeight;
            camera.HalfHeight = (field.Y / 2f) + PaddingTop + PaddingBottom;
        }
        else
        {
            Mode = CameraMode.FixedWidth;
            camera.HalfHeight = (field.X + PaddingLeft + PaddingRight) * window.Y / window.X / 2f;
        }

        var centre = bottomLeft + (field / 2f) + new Vector2(PaddingRight - PaddingLeft, PaddingTop - PaddingBottom);
        camera.HalfHeight *= 1f - (Zoom * Closeness);
        // With this position, the focus stays at the same place in the window.
        camera.Node.LocalPosition = Vector2.Lerp(centre, Focus, Zoom * Closeness) + Shake;
    }
}
