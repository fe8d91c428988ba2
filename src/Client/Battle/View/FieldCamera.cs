using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Client.Battle.View;

public enum CameraMode
{
    FixedWidth,
    FixedHeight,
}

/// <summary>Shows a rectangle of the world whole, in every window.</summary>
public sealed class FieldCamera
{
    /// <summary>Width by height of the reference canvas: wider windows keep the height, others the width.</summary>
    private const float ReferenceAspect = 0.5622189f;

    private const float Zoom = 0.16f;

    /// <summary>World units around the rectangle. In narrow windows those below and above hold the hand of cards and the bars.</summary>
    public float PaddingTop { get; set; }

    public float PaddingBottom { get; set; }

    public float PaddingLeft { get; set; }

    public float PaddingRight { get; set; }

    /// <summary>Result of the last fit.</summary>
    public CameraMode Mode { get; private set; }

    /// <summary>Added to the place that fits, while something shakes the ground.</summary>
    public Vector2 Shake { get; set; }

    /// <summary>Where something happens that deserves a closer look,</summary>
    public Vector2 Focus { get; set; }

    /// <summary>and how far the camera has gone to it; 0 shows the whole rectangle.</summary>
    public float Closeness { get; set; }

    /// <param name="widening">How much wider the rectangle is than one that fills the reference canvas.</param>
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
        // So far that what is looked at keeps its distance from the window's edge.
        camera.Node.LocalPosition = Vector2.Lerp(centre, Focus, Zoom * Closeness) + Shake;
    }
}
