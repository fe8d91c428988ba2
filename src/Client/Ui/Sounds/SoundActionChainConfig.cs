using Kesh.Client.Foundation.Assets;

namespace Kesh.Client.Ui.Sounds;

public enum SoundActionType { Play = 0, Stop = 1 }

public sealed record SoundAction(SoundActionType Type, AssetLink<SoundContainerConfig> Container);

/// <summary>What happens when something sounds: sounds that start and sounds that stop.</summary>
/// <remarks>Raised on the bus as this type, with the scope as <see cref="object"/>.</remarks>
public sealed class SoundActionChainConfig : ConfigBase
{
    public SoundAction[] Actions { get; init; } = [];

    /// <summary>While one of their sounds plays, this chain doesn't start.</summary>
    public AssetLink<SoundActionChainConfig>[] HiPriorityChains { get; init; } = [];

    /// <summary>Their sounds stop when this chain starts.</summary>
    public AssetLink<SoundActionChainConfig>[] LowPriorityChains { get; init; } = [];
}
