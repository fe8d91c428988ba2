/*
 * Names the states of a unit and wraps one state in a record, so that rules such as
 * DeactOnStateChangedInfo can hold lists of them.
 */
namespace Kesh.Content.Battle;

/// <summary>
/// The values aren't bit flags: 1 | 2 gives 3, which is Modifiers, so several states need a list.
/// </summary>
public enum BattleUnitStatesE
{
    None = 0,
    Any = 1,
    Spawn = 2,
    Modifiers = 3,
    BattleCry = 4,
    Idle = 5,
    Movement = 6,
    Attack = 7,
    Talent = 8,
    Dead = 9,
}

public sealed partial class BattleUnitState : ContentEntity
{
    [Inline] public BattleUnitStateStruct Data;

    public sealed partial class BattleUnitStateStruct : ContentEntity
    {
        [Required] public BattleUnitStatesE State;
    }
}
