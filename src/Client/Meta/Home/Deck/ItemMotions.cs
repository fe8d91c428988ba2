using System.Numerics;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;

namespace Kesh.Client.Meta.Home.Deck;

/// <summary>Animations that change the size of elements in the deck window.</summary>
internal static class ItemMotions
{
    public static Tween ScaleTo(this Node node, float scale, float seconds) =>
        Tween.To(() => node.LocalScale, value => node.LocalScale = value, new Vector2(scale), seconds).SetTarget(node);

    /// <summary>
    /// Shrinks the item a little. Always returns false, so that it can be the last operand of an <c>||</c>.
    /// </summary>
    public static bool PressLikeButton(this Node node)
    {
        TweenRunner.Current.Kill(node);
        node.ScaleTo(0.95f, 0.1f);
        return false;
    }

    /// <summary>
    /// Lets the item swing back to its size. Always returns false, like <see cref="PressLikeButton"/>.
    /// </summary>
    public static bool ReleaseLikeButton(this Node node)
    {
        TweenRunner.Current.Kill(node);
        Tween.Sequence()
            .Append(node.ScaleTo(1.04f, 0.1f)).Append(node.ScaleTo(0.99f, 0.1f))
            .Append(node.ScaleTo(1.015f, 0.1f)).Append(node.ScaleTo(1f, 0.05f))
            .SetTarget(node);
        return false;
    }
}
