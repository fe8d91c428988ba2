using Kesh.Client.Ui.Markup;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Feedback;

/// <summary>
/// Shows another element while its own one is active. When its own one is hidden, the other fades out quickly and lets
/// clicks through meanwhile.
/// </summary>
public sealed class FadingElement : Component, IPreviewed
{
    private const float Seconds = 0.12f;

    [Authored]
    public Node Shown { get; set; } = null!;

    protected override void OnEnable()
    {
        var look = Shown.GetOrAdd<AlphaGroup>();
        TweenRunner.Current.Kill(this);
        (look.Alpha, look.BlocksTouches, Shown.ActiveSelf) = (1f, true, true);
    }

    protected override void OnDisable()
    {
        var look = Shown.GetOrAdd<AlphaGroup>();
        look.BlocksTouches = false;
        Tween.To(() => look.Alpha, value => look.Alpha = value, 0f, Seconds).SetTarget(this).OnComplete(() => Shown.ActiveSelf = false);
    }
}
