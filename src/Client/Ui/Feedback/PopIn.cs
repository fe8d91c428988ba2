using System.Numerics;
using Kesh.Client.Ui.Markup;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;

namespace Kesh.Client.Ui.Feedback;

/// <summary>Makes its UI element grow quickly to its full size whenever it appears.</summary>
public sealed class PopIn : Component
{
    private const float Seconds = 0.22f;

    /// <summary>Size at which the element starts, as a share of its full size.</summary>
    private const float FirstSize = 0.86f;

    /// <summary>Time for which the element stays invisible first, in seconds.</summary>
    [Authored]
    public float Delay { get; set; }

    protected override void OnEnable()
    {
        Node.LocalScale = new Vector2(Delay > 0f ? 0f : FirstSize);
        Tween.To(() => Node.LocalScale, value => Node.LocalScale = value, Vector2.One, Seconds)
            .SetEase(Ease.OutBack)
            .SetDelay(Delay)
            .SetTarget(this);
    }

    protected override void OnDisable()
    {
        TweenRunner.Current.Kill(this);
        Node.LocalScale = Vector2.One;
    }
}
