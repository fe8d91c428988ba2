using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui;

/// <summary>
/// Joins a tree of rectangles to the window. It is as large as the window, counted in units of which the reference
/// size always fits in. Lying over everything its world units are window pixels; with a camera it stands in that
/// camera's world, among the sprites. A canvas below another one only has a drawing order of its own.
/// </summary>
public sealed class Canvas : Component, IDrawScope, ILateUpdated
{
    public static readonly Vector2 DefaultReference = new(750f, 1334f);

    /// <summary>Window pixels for a unit at which the smallest letters are easy to read.</summary>
    public const float ReadableScale = 0.75f;

    /// <summary>The window of a desk in which a pixel is a unit of what is enlarged.</summary>
    private static readonly Vector2 DeskReference = new(1600f, 900f);

    private Vector2 _reference = DefaultReference;
    private Camera? _camera;
    private SortingLayer _layer;
    private int _order;
    private bool _hasOrder = true;

    public Vector2 Reference
    {
        get => _reference;
        set
        {
            _reference = Vector2.Max(value, Vector2.One);
            Fit();
        }
    }

    /// <summary>None lays the canvas over everything.</summary>
    public Camera? Camera
    {
        get => _camera;
        set
        {
            if (SetShown(ref _camera, value))
            {
                Fit();
            }
        }
    }

    /// <summary>Among the world's layers with a camera, else among those of the canvases over everything.</summary>
    public SortingLayer Layer
    {
        get => _layer;
        set => SetShown(ref _layer, value);
    }

    public int Order
    {
        get => _order;
        set => SetShown(ref _order, value);
    }

    /// <summary>Without it, a canvas below another one is drawn where it stands in the tree.</summary>
    public bool HasOrder
    {
        get => _hasOrder;
        set => SetShown(ref _hasOrder, value);
    }

    public bool IsRoot => Node.Parent?.GetInParents<Canvas>() == null;

    /// <summary>The outermost canvas above this one, or itself.</summary>
    public Canvas Root => Node.Parent?.GetInParents<Canvas>()?.Root ?? this;

    /// <summary>Window pixels for one unit of the canvas.</summary>
    public float ScaleFactor { get; private set; } = 1f;

    /// <summary>The canvas that shows the node, or none.</summary>
    public static Canvas? Of(Node node) => node.GetInParents<Canvas>()?.Root;

    public Vector2 WorldToScreen(Vector2 world) => Root._camera is { IsRunning: true } camera ? camera.WorldToScreen(world) : world;

    public Vector2 ScreenToWorld(Vector2 screen) => Root._camera is { IsRunning: true } camera ? camera.ScreenToWorld(screen) : screen;

    public void Apply(ref DrawScope scope)
    {
        if (IsRoot)
        {
            // A camera that is gone leaves the canvas over everything instead of nowhere.
            var camera = _camera is { IsRunning: true } ? _camera : null;
            scope.View = camera?.View ?? Matrix3x2.Identity;
            scope.Layer = camera == null ? SortingLayer.Overlay : SortingLayer.Default;
            scope.SetOrder(_layer, _order);
        }
        else if (_hasOrder)
        {
            scope.SetOrder(_layer, _order);
        }
    }

    /// <summary>Window pixels for one unit of a canvas with the default reference.</summary>
    public static float ScaleIn(Vector2 window) => ScaleIn(window, DefaultReference);

    /// <summary>Window pixels for a unit of what is enlarged to be read: it grows on with a window that is large enough for more.</summary>
    public static float ReadableIn(Vector2 window) => Math.Max(ReadableScale, ScaleIn(window, DeskReference));

    /// <summary>The scale at which pictures are sharp: what is too small to read may be shown larger than the rest.</summary>
    public static float ArtScaleIn(Vector2 window) => Math.Max(ScaleIn(window), ReadableIn(window));

    /// <summary>A window pixel in the node's own units.</summary>
    public static Vector2 ToLocal(Node node, Vector2 screen) => node.ToLocal(Of(node)?.ScreenToWorld(screen) ?? screen);

    public void LateUpdate()
    {
        if (_camera != null)
        {
            Fit();
        }
    }

    protected override void OnEnable()
    {
        Stage.Resized += Fit;
        Fit();
    }

    protected override void OnDisable() => Node.LastStage!.Resized -= Fit;

    private static float ScaleIn(Vector2 window, Vector2 reference) =>
        Math.Min(window.X / reference.X, window.Y / reference.Y);

    private void Fit()
    {
        if (!IsRunning || !IsRoot)
        {
            return;
        }

        var window = Stage.Size;
        ScaleFactor = ScaleIn(window, _reference);
        var camera = _camera is { IsRunning: true } ? _camera : null;
        var scale = ScaleFactor / (camera?.PixelsPerUnit ?? 1f);
        var rect = Node.Rect ?? Node.Add(new UiRect());
        (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (At.Center, At.Center, At.Center);
        rect.Size = window / ScaleFactor;
        Node.WorldPosition = camera?.Node.WorldPosition ?? (window / 2f);
        Node.LocalScale = new Vector2(scale);
    }
}
