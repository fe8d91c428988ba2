using System.Numerics;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Foundation.Pools;

/// <summary>The pool for the UI's effects and icons.</summary>
public sealed class UiSharedPool : SharedPool
{
    private const int EffectOrder = 10;

    /// <summary>Starts an effect in the middle of a canvas, above its windows.</summary>
    /// <param name="overrideSorting">Whether the effect is also above windows that open later.</param>
    public Node GetEffect(Template template, Node canvas, bool overrideSorting = false)
    {
        var effect = this.GetFx(template);
        effect.SetParent(canvas, keepWorldPlace: false);
        effect.MoveToLast();
        effect.LocalScale = Vector2.One;
        if (effect.Rect is { } rect)
        {
            rect.AnchoredPosition = Vector2.Zero;
        }
        else
        {
            effect.LocalPosition = Vector2.Zero;
        }

        if (overrideSorting)
        {
            var own = effect.GetOrAdd<Canvas>();
            own.HasOrder = true;
            own.Order = EffectOrder;
        }

        return effect;
    }
}
