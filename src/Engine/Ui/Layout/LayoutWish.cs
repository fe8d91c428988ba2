namespace Kesh.Engine.Ui.Layout;

/// <summary>A component that knows which size it wants.</summary>
public interface ILayoutSource
{
    /// <param name="axis">0 for the width; 1 for the height at the current width.</param>
    LayoutWish Measure(int axis);
}

/// <summary>The length that a UI element wants along one axis.</summary>
/// <param name="Flexible">Weight of the element when spare room is distributed.</param>
public readonly record struct LayoutWish(float Min, float Preferred, float Flexible = 0f)
{
    /// <summary>
    /// Combines the wishes of all components on the rectangle's node. A <see cref="LayoutElement"/> overrides the
    /// others.
    /// </summary>
    /// <param name="pass">Number of the layout pass in which the result can be used again; 0 if it can't.</param>
    internal static LayoutWish Of(UiRect rect, int axis, int pass)
    {
        if (pass != 0 && rect.Remembered.TryGet(axis, pass, out var known))
        {
            return known;
        }

        var (min, preferred, flexible) = (0f, 0f, 0f);
        LayoutElement? element = null;
        foreach (var component in rect.Node.ComponentList)
        {
            if (!component.IsRunning)
            {
                continue;
            }

            if (component is ILayoutSource source)
            {
                var wish = source.Measure(axis);
                min = Math.Max(min, wish.Min);
                preferred = Math.Max(preferred, wish.Preferred);
                flexible = Math.Max(flexible, wish.Flexible);
            }
            else
            {
                element ??= component as LayoutElement;
            }
        }

        if (rect.Wish[axis] is var wished && !float.IsNaN(wished))
        {
            (min, preferred) = (rect.IsWishFirm ? wished : Math.Min(min, wished), wished);
        }

        min = element?.Min[axis] ?? min;
        preferred = Math.Min(element?.Preferred[axis] ?? preferred, element?.Max[axis] ?? float.PositiveInfinity);
        var result = new LayoutWish(min, Math.Max(min, preferred), element?.Flexible[axis] ?? flexible);
        rect.Remembered.Set(axis, pass, result);
        return result;
    }
}

/// <summary>
/// The lengths that a rectangle wanted when it was last measured. They are kept so that nested groups don't measure
/// everything below them repeatedly.
/// </summary>
internal struct LayoutMemory
{
    private LayoutWish _width;
    private LayoutWish _height;
    private int _widthPass;
    private int _heightPass;

    public readonly bool TryGet(int axis, int pass, out LayoutWish wish)
    {
        wish = axis == 0 ? _width : _height;
        return pass == (axis == 0 ? _widthPass : _heightPass);
    }

    public void Set(int axis, int pass, LayoutWish wish)
    {
        if (axis == 0)
        {
            (_width, _widthPass) = (wish, pass);
        }
        else
        {
            (_height, _heightPass) = (wish, pass);
        }
    }
}
