using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui;

/// <summary>
/// The root of a tree of UI elements. It is as large as the window, and its units are chosen so that a rectangle of the
/// size <see cref="Reference"/> fits into the window.
/// </summary>
/// <remarks>
/// Without a camera, the canvas is an overlay in front of the world, and its world units are window pixels. With a
/// camera, it is in that camera's world, among the sprites. A canvas below another canvas is a part of it and can only
/// set a drawing order of its own.
/// </remarks>
public sealed class Canvas : Component, IDrawScope, ILateUpdated
{
    public static readonly Vector2 DefaultReference = new(750f, 1334f);

    /// <summary>Number of points per unit at which small texts are easy to read.</summary>
    public const float ReadableScale = 0.75f;

    /// <summary>Window size for which <see cref="ReadableIn"/> returns 1 on an ordinary screen.</summary>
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

    /// <summary>The camera whose world contains the canvas. If null, the canvas is in front of the world.</summary>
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

    /// <summary>
    /// The drawing layer. If the outermost canvas has no camera, its contents are in front of the world, whatever their
    /// layers.
    /// </summary>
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

    /// <summary>
    /// Whether a canvas inside another one uses its own layer and order. If not, it is drawn in tree order.
    /// </summary>
    public bool HasOrder
    {
        get => _hasOrder;
        set => SetShown(ref _hasOrder, value);
    }

    public bool IsRoot => Node.Parent?.GetInParents<Canvas>() == null;

    /// <summary>The outermost canvas above this one, or this one if there is none.</summary>
    public Canvas Root => Node.Parent?.GetInParents<Canvas>()?.Root ?? this;

    /// <summary>
    /// Number of window pixels per canvas unit. Only the <see cref="Root"/> knows it; canvases below it keep 1.
    /// </summary>
    public float ScaleFactor { get; private set; } = 1f;

    /// <summary>Returns the outermost canvas that contains the node, or null.</summary>
    public static Canvas? Of(Node node) => node.GetInParents<Canvas>()?.Root;

    public Vector2 WorldToScreen(Vector2 world) => Root._camera is { IsRunning: true } camera ? camera.WorldToScreen(world) : world;

    public Vector2 ScreenToWorld(Vector2 screen) => Root._camera is { IsRunning: true } camera ? camera.ScreenToWorld(screen) : screen;

    public void Apply(ref DrawScope scope)
    {
        if (IsRoot)
        {
            // If the camera is gone, show the canvas in front of the world.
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

    /// <summary>Returns the number of window pixels per unit of a canvas with the default reference.</summary>
    public static float ScaleIn(Vector2 window) => ScaleIn(window, DefaultReference);

    /// <summary>
    /// Returns the number of window pixels per unit at which elements are readable and don't look small in a large
    /// window.
    /// </summary>
    public static float ReadableIn(Stage stage) => Math.Max(ReadableScale * stage.PixelsPerPoint, ScaleIn(stage.Size, DeskReference));

    /// <summary>
    /// Returns the scale at which pictures have to be drawn to be sharp at their own size, even in enlarged elements.
    /// </summary>
    public static float ArtScaleIn(Stage stage) => Math.Max(ScaleIn(stage.Size), ReadableIn(stage));

    /// <summary>Converts a position in window pixels to the node's own units.</summary>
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
