using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Layout;

/// <summary>Sets the size that its node wants in a layout group. Null values have no effect.</summary>
public sealed class LayoutElement : Component
{
    private bool _isIgnored;

    /// <summary>Whether the surrounding layout groups ignore the node.</summary>
    public bool IsIgnored
    {
        get => _isIgnored;
        set => Set(ref _isIgnored, value);
    }

    public float? MinWidth
    {
        get => Min.X;
        set => Set(ref Min.X, value);
    }

    public float? MinHeight
    {
        get => Min.Y;
        set => Set(ref Min.Y, value);
    }

    public float? PreferredWidth
    {
        get => Preferred.X;
        set => Set(ref Preferred.X, value);
    }

    public float? PreferredHeight
    {
        get => Preferred.Y;
        set => Set(ref Preferred.Y, value);
    }

    /// <summary>Maximum preferred width. It doesn't limit the minimum width.</summary>
    public float? MaxWidth
    {
        get => Max.X;
        set => Set(ref Max.X, value);
    }

    public float? MaxHeight
    {
        get => Max.Y;
        set => Set(ref Max.Y, value);
    }

    /// <summary>Weight of the node when spare width is distributed in a layout group.</summary>
    public float? FlexibleWidth
    {
        get => Flexible.X;
        set => Set(ref Flexible.X, value);
    }

    public float? FlexibleHeight
    {
        get => Flexible.Y;
        set => Set(ref Flexible.Y, value);
    }

    internal Pair Min;
    internal Pair Preferred;
    internal Pair Max;
    internal Pair Flexible;

    protected override void OnEnable() => Node.Rect?.MarkForLayout();

    protected override void OnDisable() => Node.Rect?.MarkForLayout();

    private void Set<T>(ref T field, T value)
    {
        if (!EqualityComparer<T>.Default.Equals(field, value))
        {
            field = value;
            if (IsRunning)
            {
                Node.Rect?.MarkForLayout();
            }
        }
    }

    internal struct Pair
    {
        public float? X;
        public float? Y;

        public readonly float? this[int axis] => axis == 0 ? X : Y;
    }
}
