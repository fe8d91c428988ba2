using System.Numerics;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Markup;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;

namespace Kesh.Client.Ui.Feedback;

/// <summary>Makes its UI element grow quickly to its full size whenever it appears.</summary>
public sealed class PopIn : Component
{
    private const float Seconds = 0.22f;
    private const float FadeSeconds = 0.08f;

    /// <summary>Size at which the element starts, as a share of its full size.</summary>
    private const float FirstSize = 0.86f;

    /// <summary>
    /// Time between the appearance of an element and the next one beside it, in seconds. The first one appears that
    /// much later than its window. If it is 0, all appear at once.
    /// </summary>
    [Authored]
    public float Offset { get; set; }

    protected override void OnEnable()
    {
        var delay = Offset * (Node.SiblingIndex + 1);
        if (Offset > 0f)
        {
            // An element that waits is invisible, but the player can already click it.
            Node.FadeIn(FadeSeconds, delay);
        }

        Node.LocalScale = new Vector2(FirstSize);
        Tween.To(() => Node.LocalScale, value => Node.LocalScale = value, Vector2.One, Seconds)
            .SetEase(Ease.OutBack)
            .SetDelay(delay)
            .SetTarget(this);
    }

    protected override void OnDisable()
    {
        TweenRunner.Current.Kill(this);
        Node.LocalScale = Vector2.One;
    }
}
