using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Markup;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Feedback;

/// <summary>
/// Shows another element while its own one is active. The other element fades in and out quickly. It can be clicked as
/// soon as it appears, and lets clicks through once it is no longer needed.
/// </summary>
public sealed class FadingElement : Component, IPreviewed
{
    private const float Seconds = 0.12f;

    [Authored]
    public Node Shown { get; set; } = null!;

    protected override void OnEnable() => Shown.Fade(true, Seconds);

    /// <remarks>
    /// The element stays until another one that appears in its place covers it. If both were transparent at the same
    /// time, the picture behind them would shine through.
    /// </remarks>
    protected override void OnDisable() => Shown.Fade(false, Seconds, delay: Seconds);
}
