using Kesh.Runtime;

namespace Kesh.Engine.Audio;

/// <summary>The two groups of sounds, music and effects, with their volumes in decibels.</summary>
public sealed class AudioMixer
{
    public MixerGroup Music { get; } = new("MusicVolume");

    public MixerGroup Effects { get; } = new("SfxVolume");

    /// <summary>
    /// Sets the volume of a group by the name of its parameter. 0 leaves sounds unchanged, and -80 silences them.
    /// </summary>
    public void SetFloat(string parameter, float decibels)
    {
        if (Find(parameter) is { } group)
        {
            group.Decibels = decibels;
        }
        else
        {
            Log.Warning($"#sound# The mixer has no parameter \"{parameter}\"");
        }
    }

    public float GetFloat(string parameter) => Find(parameter)?.Decibels ?? 0f;

    private MixerGroup? Find(string parameter) =>
        parameter == Music.Parameter ? Music : parameter == Effects.Parameter ? Effects : null;
}

public sealed class MixerGroup(string parameter)
{
    private const float Silent = -80f;

    private float _decibels;
    private float _lowered;

    public string Parameter => parameter;

    public float Decibels
    {
        get => _decibels;
        set
        {
            _decibels = value;
            UpdateGain();
        }
    }

    /// <summary>
    /// Temporary change of the group's volume in decibels, so that another sound is heard better. It is 0 or less and
    /// is added to <see cref="Decibels"/>.
    /// </summary>
    public float Lowered
    {
        get => _lowered;
        set
        {
            if (_lowered != value)
            {
                _lowered = value;
                UpdateGain();
            }
        }
    }

    public bool IsSilent => _decibels <= Silent;

    internal float Gain { get; private set; } = 1f;

    private void UpdateGain() => Gain = IsSilent ? 0f : MathF.Pow(10f, (_decibels + _lowered) / 20f);
}
