/*
 * Converts a linear volume to decibels, treating anything below 1e-8 as -80.
 */
namespace Kesh.Client.Ui.Sounds;

public static class SoundUtility
{
    public static float VolumeToDecibel(float volume) => 10f * MathF.Log10(Math.Max(1e-8f, volume));
}
