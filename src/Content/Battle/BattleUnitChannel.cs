namespace Kesh.Content.Battle;

/// <summary>
/// A channel, which is something that a unit can do or that can be done to it, such as walking or taking damage.
/// Effects can switch channels off.
/// </summary>
public enum BattleUnitChannelsE
{
    None = 0,
    AttackOwner = 1,
    AttackReceiver = 2,
    BulletReceiver = 3,
    TalentOwner = 4,
    TalentReceiver = 5,
    Walk = 6,
    TakeDamage = 7,
}

public sealed partial class BattleUnitChannel : ContentEntity
{
    [Inline] public BattleUnitChannelStruct Data;

    public sealed partial class BattleUnitChannelStruct : ContentEntity
    {
        [Required] public BattleUnitChannelsE Channel;
    }
}
