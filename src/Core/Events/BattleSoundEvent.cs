namespace Kesh.Core.Events;

/// <summary>
/// What battle units do that can be heard. Always raised with a payload.
/// The comment behind a member names its payload; without one it is raised bare.
/// </summary>
[Channel(Delivery.Direct, TwoPayloads = true, PayloadOnly = true)]
public enum BattleSoundEvent
{
    Undefined,
    Create, // UnitView of a unit placed from the shop
    AttackStart, // UnitView
    AttackImpact, // UnitView
    Hit, // UnitView
    Death, // UnitView
    Talent, // TalentSoundData (the unit's View and the cast Talent record)
    LevelUp, // UnitView
    PingEffect, // an untyped object of the ping effect
    RoundWin, // not used
    RoundDefeat, // not used
}
