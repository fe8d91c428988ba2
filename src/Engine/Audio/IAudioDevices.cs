namespace Kesh.Engine.Audio;

/// <summary>The sound devices of the player's system. Used by one thread at a time.</summary>
public interface IAudioDevices : IDisposable
{
    /// <summary>
    /// Opens the system's default device in the background, because that can take seconds. The result is null if there
    /// is no device.
    /// </summary>
    Task<IAudioOutput?> Open();

    /// <summary>Whether the system has changed its default device since the previous call.</summary>
    bool TakeChange();
}
