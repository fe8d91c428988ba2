using R3;

namespace Kesh.Client.User;

/// <summary>What the player wants to hear.</summary>
public interface ISoundSwitches
{
    ReadOnlyReactiveProperty<bool> IsMusicOn { get; }

    ReadOnlyReactiveProperty<bool> IsSoundOn { get; }
}
