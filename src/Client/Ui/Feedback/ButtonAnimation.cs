using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.Ui.Feedback;

/// <summary>Makes a button shrink while it is pressed and bounce back when it is released.</summary>
public sealed class ButtonAnimation : Component, IPressed
{
    private const float StepSeconds = 0.1f;

    private Sprite? _picture;
    private bool _isPressed;

    /// <summary>The element to scale. By default, this is the button itself.</summary>
    public Node? Target { get; set; }

    /// <summary>Picture that the button shows while it is pressed.</summary>
    public Sprite? PressedPicture { get; set; }

    public float DownMinPoint { get; set; } = 0.95f;

    public float UpMaxPoint { get; set; } = 1.04f;

    private Node Moved => Target ?? Node;

    void IPressed.ShowPress(bool isPressed)
    {
        if (isPressed)
        {
            Shrink();
        }
        else
        {
            BounceBack();
        }
    }

    protected override void OnEnable() => Moved.LocalScale = Vector2.One;

    protected override void OnDisable()
    {
        _isPressed = false;
        TweenRunner.Current.Kill(this, complete: true);
        ShowOwnPicture();
    }

    private void Shrink()
    {
        _isPressed = Node.Get<Button>() is not { IsIdle: true };
        if (!_isPressed)
        {
            return;
        }

        TweenRunner.Current.Kill(this);
        Scale(DownMinPoint, StepSeconds).SetTarget(this);
        if (PressedPicture != null && _picture == null && Node.Get<Control>() is not { IsUsable: false } && Node.Get<Image>() is { } image)
        {
            (_picture, image.Sprite) = (image.Sprite, PressedPicture);
        }
    }

    private void BounceBack()
    {
        if (!_isPressed)
        {
            return;
        }

        TweenRunner.Current.Kill(this);
        Tween.Sequence()
            .Append(Scale(UpMaxPoint, StepSeconds))
            .Append(Scale(0.99f, StepSeconds))
            .Append(Scale(1.015f, StepSeconds))
            .Append(Scale(1f, StepSeconds / 2f))
            .SetTarget(this);
        ShowOwnPicture();
    }

    /// <summary>
    /// Restores the button's own picture after a press, unless other code has changed the picture in the meantime.
    /// </summary>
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
