/*
 * Raises the sound event with the authored chain each time the component is enabled, and raises
 * nothing when no link is set or its asset is null.
 */
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Sounds;
using Kesh.Core.Events;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Feedback;

/// <summary>Plays a sound whenever its UI element appears.</summary>
public sealed class AppearSound : Component
{
    [Authored]
    public AssetLink<SoundActionChainConfig>? Chain { get; set; }

    protected override void OnEnable()
    {
        if (Chain?.Asset is { } chain)
        {
            Streams.Raise(SoundEvent.ExecuteChain, chain, (object)this);
        }
    }
}
