using Kesh.Client.Foundation.Assets;
using Kesh.Engine.Audio;

namespace Kesh.Client.Ui.Sounds;

/// <summary>A clip of a sound container. In some languages, another clip may be played instead.</summary>
public sealed record AudioClipItem
{
    public float Pitch { get; init; } = 1f;

    public float Volume { get; init; } = 1f;

    public AssetLink<AudioClip>? Clip { get; init; }

    public LocalizedAudioEntry[] LocalizedEntries { get; init; } = [];

    /// <param name="language">English name of the device's language.</param>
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
    /// <summary>English name of the language, such as "Russian".</summary>
    public string Language { get; init; } = "";

    public float Pitch { get; init; } = 1f;

    public float Volume { get; init; } = 1f;

    public AssetLink<AudioClip>? Clip { get; init; }
}
