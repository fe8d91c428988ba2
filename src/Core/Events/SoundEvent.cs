namespace Kesh.Core.Events;

/// <summary>Commands for the sound controller. A payload of type object is the owner of the sound.</summary>
[Channel(Delivery.Direct, TwoPayloads = true)]
public enum SoundEvent
{
    Undefined,
    [Carries("SoundActionChainConfig", "object")] ExecuteChain,
    [Carries("SoundAction", "object")] ExecuteAction,
    [Carries("SoundContainerConfig", "object")] PlayContainer,
    [Carries("SoundActionChainConfig", "object")] StopChain,
    [Carries("SoundContainerConfig", "object")] StopContainer,
    [Carries("object")] Stop,
    StopMusics,
    StopSounds,
    [Carries("bool")] PauseAllSounds,
    [Carries("bool")] PauseCurrentSounds,
    [Carries("SoundActionChainConfig")] BackgroundTo,
    BackgroundToPrevious,
    [Carries("SoundActionChainConfig")] BackgroundResetTo,
    BackgroundReset,
}
