using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.Ui.Feedback;

/// <summary>Gives way under the finger and bounces back.</summary>
public sealed class ButtonAnimation : Component, IPressed
{
    private const float StepSeconds = 0.1f;

    private Sprite? _picture;

    /// <summary>What is scaled; the button itself unless set.</summary>
    public Node? Target { get; set; }

    /// <summary>Shown in place of the button's picture while it is held down.</summary>
    public Sprite? PressedPicture { get; set; }

    public float DownMinPoint { get; set; } = 0.95f;

    public float UpMaxPoint { get; set; } = 1.04f;

    private Node Moved => Target ?? Node;

    void IPressed.PointerDown(in PointerEvent pointer)
    {
        TweenRunner.Current.Kill(this);
        Scale(DownMinPoint, StepSeconds).SetTarget(this);
        if (PressedPicture != null && _picture == null && Node.Get<Control>() is not { IsUsable: false } && Node.Get<Image>() is { } image)
        {
            (_picture, image.Sprite) = (image.Sprite, PressedPicture);
        }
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
        ShowOwnPicture();
    }

    protected override void OnEnable() => Moved.LocalScale = Vector2.One;

    protected override void OnDisable()
    {
        TweenRunner.Current.Kill(this, complete: true);
        ShowOwnPicture();
    }

    /// <summary>Unless somebody has given the button another picture meanwhile.</summary>
    private void ShowOwnPicture()
    {
        if (_picture != null && Node.Get<Image>() is { } image && image.Sprite == PressedPicture)
        {
            image.Sprite = _picture;
        }

        _picture = null;
    }

    private Tween Scale(float to, float seconds) =>
        Tween.To(() => Moved.LocalScale, value => Moved.LocalScale = value, new Vector2(to), seconds);
}
