using Kesh.Client.Foundation.Assets;
using Kesh.Engine.Audio;

namespace Kesh.Client.Ui.Sounds;

public enum PlaylistType { Random = 0, Shuffle = 1, Direct = 2 }

/// <summary>
/// What happens when too many instances of a sound would play. Either the new one doesn't start, or the oldest one
/// ends.
/// </summary>
public enum MaxSoundBehavior { StealNewest = 0, StealOldest = 1 }

/// <summary>
/// A sound: its clips and how they are played. Durations are in seconds and have no effect if they are 0.
/// </summary>
public sealed class SoundContainerConfig : ConfigBase
{
    private int[] _shuffleIndex = [];
    private int _lastClipIndex;

    public AssetLink<SoundGroup>? Group { get; init; }

    /// <summary>
    /// Whether <see cref="FadeIn"/>, <see cref="FadeOut"/> and <see cref="TimeLimit"/> continue while game time is
    /// paused.
    /// </summary>
    public bool DenyPause { get; init; }

    public float Delay { get; init; }

    public float FadeIn { get; init; }

    public float FadeOut { get; init; }

    public float ClipSwitchFadeIn { get; init; }

    public float ClipSwitchFadeOut { get; init; } = 0.8f;

    public float TimeLimit { get; init; }

    public bool Loop { get; init; }

    /// <summary>
    /// Number of times that a looping clip is played before the next clip follows; 0 if the same clip is always
    /// repeated.
    /// </summary>
    public int LoopsCountBeforeResetClip { get; init; }

    /// <summary>Priority from 0, the most important, to 256.</summary>
    public int Priority { get; init; } = 128;

    public int InstanceLimit { get; init; }

    public MaxSoundBehavior MaxSoundBehavior { get; init; }

    /// <summary>Time over which a sound fades out when it makes room for a newer one.</summary>
    public float Decay { get; init; }

    public float PlayInterval { get; init; }

    /// <summary>
    /// Whether only one instance of the sound plays, however many objects start it. The sound ends when all these
    /// objects have stopped it.
    /// </summary>
    public bool SingleInstance { get; init; }

    /// <summary>
    /// Whether the sound is left out if too many others start in the same frame. For short sounds of which a fight has
    /// many, such as hits.
    /// </summary>
    public bool IsMinor { get; init; }

    /// <summary>How the sound depends on its position; null if it sounds the same everywhere.</summary>
    public SoundSpace? Settings3D { get; init; }

    public PlaylistType Playlist { get; init; }

    public AudioClipItem[] Clips { get; init; } = [new()];

    public bool IsMusic { get; init; }

    /// <summary>Change of the music's volume while this sound plays, in decibels; 0 or less.</summary>
    public float Duck { get; init; }

    /// <summary>
    /// Other music of the same length. While it is playing, this sound stays at the same position in its own clip.
    /// </summary>
    public AssetLink<SoundContainerConfig>? InStepWith { get; init; }

    /// <summary>
    /// Number of instances that are playing now. Those that are fading out to make room for a newer one don't count.
    /// </summary>
    public int InstanceCount { get; internal set; }

    /// <summary>Time at which one of the clips was last started, in real seconds of the game's clock.</summary>
    public double LastPlayTime { get; internal set; } = double.NegativeInfinity;

    public bool IsLimitOverflow => !SingleInstance && InstanceLimit > 0 && InstanceCount >= InstanceLimit;

    public bool IsTimeOverflow(double now) => !SingleInstance && PlayInterval > 0f && now - LastPlayTime < PlayInterval;

    /// <param name="language">English name of the device's language.</param>
    public AudioClipItem? GetClipItem(string language)
    {
        if (Clips.Length == 0)
        {
            return null;
        }

        int index;
        if (Playlist == PlaylistType.Random)
        {
            index = Random.Shared.Next(Clips.Length);
        }
        else
        {
            _lastClipIndex = _lastClipIndex >= Clips.Length ? 0 : _lastClipIndex;
            if (Playlist == PlaylistType.Shuffle && _lastClipIndex == 0)
            {
                Shuffle();
            }

            index = Playlist == PlaylistType.Shuffle ? _shuffleIndex[_lastClipIndex] : _lastClipIndex;
            _lastClipIndex++;
        }

        return Clips[index].Localize(language);
    }

    /// <summary>
    /// Puts the clips into a random order. None of them keeps its position from <see cref="Clips"/>, unless there is
    /// only one.
    /// </summary>
    public void Shuffle()
    {
        if (_shuffleIndex.Length != Clips.Length)
        {
            _shuffleIndex = new int[Clips.Length];
        }

        for (var i = 0; i < _shuffleIndex.Length; i++)
        {
            var j = Random.Shared.Next(i);
            _shuffleIndex[i] = _shuffleIndex[j];
            _shuffleIndex[j] = i;
        }
    }
}

/// <summary>The mixer group through which a container is played.</summary>
public sealed record SoundGroup(MixerGroup Group);
