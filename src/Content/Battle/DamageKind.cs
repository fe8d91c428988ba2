/*
 * Defines the kinds of damage and turns their names, as text, into enum values.
 */
namespace Kesh.Content.Battle;

public enum DamageKind
{
    None = 0,
    Melee = 1,
    Bullet = 2,
    Talent = 3,
    Direct = 4,
}

public static class DamageKindConstructor
{
    /// <summary>
    /// The match is exact and case-sensitive: "melee", null or an unknown name gives None, not an
    /// exception.
    /// </summary>
    public static DamageKind Create(string text) => text switch
    {
        "Melee" => DamageKind.Melee,
        "Bullet" => DamageKind.Bullet,
        "Talent" => DamageKind.Talent,
        "Direct" => DamageKind.Direct,
        _ => DamageKind.None,
    };
}
