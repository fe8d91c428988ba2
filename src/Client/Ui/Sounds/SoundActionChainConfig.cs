using Kesh.Client.Foundation.Assets;

namespace Kesh.Client.Ui.Sounds;

public enum SoundActionType { Play = 0, Stop = 1 }

public sealed record SoundAction(SoundActionType Type, AssetLink<SoundContainerConfig> Container);

/// <summary>A sound effect. It can consist of several sounds that start and others that stop.</summary>
/// <remarks>Events carry a chain as this type and its scope as <see cref="object"/>.</remarks>
public sealed class SoundActionChainConfig : ConfigBase
{
    public SoundAction[] Actions { get; init; } = [];

    /// <summary>This chain doesn't start while a sound of one of these chains is playing.</summary>
    public AssetLink<SoundActionChainConfig>[] HiPriorityChains { get; init; } = [];

    /// <summary>The sounds of these chains stop when this chain starts.</summary>
    public AssetLink<SoundActionChainConfig>[] LowPriorityChains { get; init; } = [];
}
