namespace Kesh.Core.Events;

/// <summary>
/// Orders to the sound controller. The scope is the object that owns the sound.
/// The comment behind a member names its payload; without one it is raised bare.
/// </summary>
[Channel(Delivery.Direct, TwoPayloads = true)]
public enum SoundEvent
{
    Undefined,
    ExecuteChain, // SoundActionChainConfig and scope
    ExecuteAction, // SoundAction and scope
    PlayContainer, // SoundContainerConfig and scope
    StopChain, // SoundActionChainConfig and scope
    StopContainer, // SoundContainerConfig and scope
    Stop, // scope
    StopMusics,
    StopSounds,
    PauseAllSounds, // bool
    PauseCurrentSounds, // bool
    BackgroundTo, // SoundActionChainConfig
    BackgroundToPrevious,
    BackgroundResetTo, // SoundActionChainConfig
    BackgroundReset,
}
