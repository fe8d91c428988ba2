namespace Kesh.Client.Ui.Roles;

/// <summary>Sliders and progress bars. A new member takes <see cref="StableName.Hash"/> of its name.</summary>
public enum SliderRole
{
    Unknown, BattleProgress, Energy, OpponentHp, PlayerHp, Progress,
}
