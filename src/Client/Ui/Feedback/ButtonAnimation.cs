using System.Numerics;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;

namespace Kesh.Client.Ui.Feedback;

/// <summary>Gives way under the finger and bounces back.</summary>
public sealed class ButtonAnimation : Component, IPressed
{
    private const float StepSeconds = 0.1f;

    /// <summary>What is scaled; the button itself unless set.</summary>
    public Node? Target { get; set; }

    public float DownMinPoint { get; set; } = 0.95f;

    public float UpMaxPoint { get; set; } = 1.04f;

    private Node Moved => Target ?? Node;

    void IPressed.PointerDown(in PointerEvent pointer)
    {
        TweenRunner.Current.Kill(this);
        Scale(DownMinPoint, StepSeconds).SetTarget(this);
    }

    void IPressed.PointerUp(in PointerEvent pointer)
    {
        TweenRunner.Current.Kill(this);
        Tween.Sequence()
            .Append(Scale(UpMaxPoint, StepSeconds))
            .Append(Scale(0.99f, StepSeconds))
            .Append(Scale(1.015f, StepSeconds))
            .Append(Scale(1f, StepSeconds / 2f))
            .SetTarget(this);
    }

    protected override void OnEnable() => Moved.LocalScale = Vector2.One;

    protected override void OnDisable() => TweenRunner.Current.Kill(this, complete: true);

    private Tween Scale(float to, float seconds) =>
        Tween.To(() => Moved.LocalScale, value => Moved.LocalScale = value, new Vector2(to), seconds);
}
