namespace Kesh.Content.Battle;

[SettingsTemplate(60, "castleSettings")]
public sealed partial class CastleSettings : ContentEntity
{
    /// <summary>In ascending order.</summary>
    [Required] public List<StructCastleLevels> Levels;

    public sealed partial class StructCastleLevels : ContentEntity
    {
        [AtLeast(1)] public int Level;

        /// <summary>The experience that the level takes; 0 for the last.</summary>
        [Required, AtLeast(0)] public int Exp;
        [Above(0)] public int Hp;
    }
}
