using R3;

namespace Kesh.Client.User;

/// <summary>The player's settings for music and sound.</summary>
public interface ISoundSwitches
{
    ReadOnlyReactiveProperty<bool> IsMusicOn { get; }

    ReadOnlyReactiveProperty<bool> IsSoundOn { get; }
}
