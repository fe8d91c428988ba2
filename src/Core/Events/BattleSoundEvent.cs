namespace Kesh.Core.Events;

/// <summary>Events of a battle that make a sound. Each has a payload.</summary>
[Channel(Delivery.Direct, TwoPayloads = true, PayloadOnly = true)]
public enum BattleSoundEvent
{
    Undefined,
    [Carries("UnitView")] Create,
    [Carries("UnitView")] AttackStart,
    [Carries("UnitView")] AttackImpact,
    [Carries("UnitView")] Hit,
    [Carries("UnitView")] Death,
    [Carries("TalentSoundData")] Talent,
    [Carries("UnitView")] LevelUp,
    [Carries("object")] PingEffect,
    [Carries("object")] RoundWin,
    [Carries("object")] RoundDefeat,
    [Carries("BulletView")] BulletHit,
    [Carries("MomentSoundData")] Moment,
}
