using Kesh.Client.Foundation.Assets;
using Kesh.Engine.Audio;

namespace Kesh.Client.Ui.Sounds;

/// <summary>A clip of a container, with other ones for the languages that need them.</summary>
public sealed record AudioClipItem
{
    public float Pitch { get; init; } = 1f;

    public float Volume { get; init; } = 1f;

    public AssetLink<AudioClip>? Clip { get; init; }

    public LocalizedAudioEntry[] LocalizedEntries { get; init; } = [];

    /// <param name="language">The device's, in English.</param>
    public AudioClipItem Localize(string language)
    {
        foreach (var entry in LocalizedEntries)
        {
            if (entry.Language == language)
            {
                return new AudioClipItem { Clip = entry.Clip, Pitch = entry.Pitch, Volume = entry.Volume };
            }
        }

        return this;
    }
}

public sealed record LocalizedAudioEntry
{
    /// <summary>Such as "Russian".</summary>
    public string Language { get; init; } = "";

    public float Pitch { get; init; } = 1f;

    public float Volume { get; init; } = 1f;

    public AssetLink<AudioClip>? Clip { get; init; }
}
