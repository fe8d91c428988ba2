using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Layout;

/// <summary>Says how large its node wants to be in a layout group. A value that isn't set leaves it to the content.</summary>
public sealed class LayoutElement : Component
{
    private bool _isIgnored;

    /// <summary>The surrounding groups leave the node alone.</summary>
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

    /// <summary>The content wants no more than this, however much there is of it.</summary>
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

    /// <summary>Share of the width that is left over in a row.</summary>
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
