namespace Kesh.Content.Battle;

[SettingsTemplate(60, "castleSettings")]
public sealed partial class CastleSettings : ContentEntity
{
    /// <summary>The castle's levels, in ascending order.</summary>
    [Required] public List<StructCastleLevels> Levels;

    public sealed partial class StructCastleLevels : ContentEntity
    {
        [AtLeast(1)] public int Level;

        /// <summary>
        /// Experience that the castle needs to get from this level to the next one; 0 for the highest level.
        /// </summary>
        [Required, AtLeast(0)] public int Exp;
        [Above(0)] public int Hp;
    }
}
