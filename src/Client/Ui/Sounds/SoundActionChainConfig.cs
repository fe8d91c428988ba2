using Kesh.Client.Foundation.Assets;

namespace Kesh.Client.Ui.Sounds;

public enum SoundActionType { Play = 0, Stop = 1 }

public sealed record SoundAction(SoundActionType Type, AssetLink<SoundContainerConfig> Container);

/// <summary>A list of sounds that start or stop together, called a chain.</summary>
/// <remarks>
/// To start or stop a chain, raise SoundEvent.ExecuteChain or SoundEvent.StopChain with two arguments: the chain, and
/// the object for which it plays. Cast the second argument to <see cref="object"/>, because an event only reaches
/// handlers with exactly the same argument types.
/// </remarks>
public sealed class SoundActionChainConfig : ConfigBase
{
    public SoundAction[] Actions { get; init; } = [];

    /// <summary>This chain doesn't start while a sound of one of these chains is playing.</summary>
    public AssetLink<SoundActionChainConfig>[] HiPriorityChains { get; init; } = [];

    /// <summary>The sounds of these chains stop when this chain starts.</summary>
    public AssetLink<SoundActionChainConfig>[] LowPriorityChains { get; init; } = [];
}
