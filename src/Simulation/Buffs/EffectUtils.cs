using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Buffs;

/// <summary>
/// Calculates how the values of buffs grow with the level. All machines must use this order of operations, because
/// another order would round differently.
/// </summary>
internal static class EffectUtils
{
    public static float GetModValue(float value, int level, float levelMod) => (level * levelMod) + value;

    public static int GetModValueToInt(float value, int level, float levelMod) =>
        Rounding.Floor(GetModValue(value, level, levelMod));

    public static float ApplyMod(float value, float modValue, int level, float levelMod) =>
        (((level * levelMod) + modValue) * value) + value;

    public static int ApplyModToInt(float value, float modValue, int level, float levelMod) =>
        Rounding.Floor(ApplyMod(value, modValue, level, levelMod));
}
