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
    internal static LayoutWish Of(UiRect rect, int axis)
    {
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
        return new LayoutWish(min, Math.Max(min, preferred), element?.Flexible[axis] ?? flexible);
    }
}
