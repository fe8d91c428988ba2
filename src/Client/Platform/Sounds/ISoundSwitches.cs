using R3;

namespace Kesh.Client.Platform.Sounds;

/// <summary>What the player wants to hear.</summary>
public interface ISoundSwitches
{
    ReadOnlyReactiveProperty<bool> IsMusicOn { get; }

    ReadOnlyReactiveProperty<bool> IsSoundOn { get; }
}
