using Kesh.Client.Foundation.Assets;
using Kesh.Engine.Audio;

namespace Kesh.Client.Ui.Sounds;

public enum PlaylistType { Random = 0, Shuffle = 1, Direct = 2 }

/// <summary>What happens to a sound that is one too many.</summary>
public enum MaxSoundBehavior { StealNewest = 0, StealOldest = 1 }

/// <summary>One sound: its clips and how they are played. Times are seconds; 0 switches most of them off.</summary>
public sealed class SoundContainerConfig : ConfigBase
{
    private int[] _shuffleIndex = [];
    private int _lastClipIndex;

    public AssetLink<SoundGroup>? Group { get; init; }

    /// <summary>Its times go on while game time stands still.</summary>
    public bool DenyPause { get; init; }

    public float Delay { get; init; }

    public float FadeIn { get; init; }

    public float FadeOut { get; init; }

    public float ClipSwitchFadeIn { get; init; }

    public float ClipSwitchFadeOut { get; init; } = 0.8f;

    public float TimeLimit { get; init; }

    public bool Loop { get; init; }

    /// <summary>After so many rounds of a looping clip comes the next one.</summary>
    public int LoopsCountBeforeResetClip { get; init; }

    /// <summary>From 0, the most important, to 256.</summary>
    public int Priority { get; init; } = 128;

    public int InstanceLimit { get; init; }

    public MaxSoundBehavior MaxSoundBehavior { get; init; }

    /// <summary>How long a sound fades that gives way to a newer one.</summary>
    public float Decay { get; init; }

    public float PlayInterval { get; init; }

    /// <summary>Sounds once, for all who want it, until the last of them stops it.</summary>
    public bool SingleInstance { get; init; }

    /// <summary>None sounds the same everywhere.</summary>
    public SoundSpace? Settings3D { get; init; }

    public PlaylistType Playlist { get; init; }

    public AudioClipItem[] Clips { get; init; } = [new()];

    public bool IsMusic { get; init; }

    /// <summary>Decibels by which the music is lowered while this plays: 0 or less.</summary>
    public float Duck { get; init; }

    /// <summary>Music of the same length that this plays along with, at the same place of the piece.</summary>
    public AssetLink<SoundContainerConfig>? InStepWith { get; init; }

    /// <summary>How many sounds play it.</summary>
    public int InstanceCount { get; internal set; }

    /// <summary>In real seconds of the game's clock.</summary>
    public double LastPlayTime { get; internal set; } = double.NegativeInfinity;

    public bool IsLimitOverflow => !SingleInstance && InstanceLimit > 0 && InstanceCount >= InstanceLimit;

    public bool IsTimeOverflow(double now) => !SingleInstance && PlayInterval > 0f && now - LastPlayTime < PlayInterval;

    /// <param name="language">The device's, in English.</param>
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

    /// <summary>A new order in which no clip stays at its place.</summary>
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

/// <summary>The part of the mixer that a container plays through.</summary>
public sealed record SoundGroup(MixerGroup Group);
