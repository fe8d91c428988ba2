namespace Kesh.Content.Battle;

/// <summary>What a unit can do, or what can be done to it. Effects switch channels off.</summary>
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
