namespace Kesh.Client.Ui.Roles;

/// <summary>
/// Roles of sliders and progress bars. The value of a new member is <see cref="StableName.Hash"/> of its name.
/// </summary>
public enum SliderRole
{
    Unknown, BattleProgress, Energy, OpponentHp, PlayerHp, Progress,
}
