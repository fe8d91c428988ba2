using System.Numerics;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Markup;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;

namespace Kesh.Client.Ui.Feedback;

/// <summary>Makes its UI element grow quickly to its full size whenever it appears.</summary>
public sealed class PopIn : Component, IDrawScope
{
    private const float Seconds = 0.22f;
    private const float FadeSeconds = 0.08f;

    /// <summary>
    /// <see cref="Dissolve.Count"/> when the element was first drawn after it appeared; null before that.
    /// </summary>
    private int? _change;

    /// <summary>
    /// Time between the appearance of an element and the next one beside it, in seconds. The first one appears that
    /// much later than its window. If it is 0, all appear at once.
    /// </summary>
    [Authored]
    public float Offset { get; set; }

    /// <summary>Size at which the element starts, as a share of its full size.</summary>
    [Authored]
    public float FirstSize { get; set; } = 0.86f;

    /// <summary>
    /// Whether the element belongs to the background. Otherwise it covers the previous frame from the start, so that
    /// the texts of both can't be read at the same time.
    /// </summary>
    [Authored]
    public bool IsBehind { get; set; }

    public void Apply(ref DrawScope scope)
    {
        _change ??= Stage.Dissolve.Count;
        scope.CoversPreviousFrame |= !IsBehind && Offset == 0f && Stage.Dissolve.IsCovered(_change);
    }

    protected override void OnEnable()
    {
        _change = null;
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
