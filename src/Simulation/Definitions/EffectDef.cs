using Kesh.Content.Battle.Buffs;
using Kesh.Content.Records;
using EffectInfosE = Kesh.Content.Battle.Buffs.EffectsChoiceItem.EffectInfosE;

namespace Kesh.Simulation.Definitions;

/// <summary>
/// An entry of a buff. Its own numbers are those of the record, which no later content touches; what it refers to was looked
/// up when the content was loaded.
/// </summary>
/// <param name="Kind">What the effect is.</param>
/// <param name="Info">Its parameters.</param>
internal sealed record EffectDef(EffectInfosE Kind, ContentEntity Info)
{
    /// <summary>The group, bullet or card that it names; 0 when there is no such record.</summary>
    public int ReferenceId { get; init; }

    /// <summary>The card that a spawn prefers to the one of <see cref="ReferenceId"/>.</summary>
    public int SourceId { get; init; }

    /// <summary>Whom an effect on pairs looks for.</summary>
    public PredicateDef[] First { get; init; } = [];

    public PredicateDef[] Second { get; init; } = [];

    public static EffectDef Read(EffectInfosE kind, ContentEntity record, Action<string> fault)
    {
        var def = new EffectDef(kind, record);
        return record switch
        {
            DeactivateEffectGroupImpactEffectInfo info => def with { ReferenceId = info.Group?.Id ?? 0 },
            ChangeBulletEffectInfo info => def with { ReferenceId = info.NewBullet.Data.Bullet?.Id ?? 0 },
            SpawnUnitsImpactEffectInfo info => def with
            {
                ReferenceId = info.Card?.Id ?? 0,
                SourceId = (info.Source as SpawnUnitsImpactEffectInfo.CardSpawnUnitsSource)?.Card?.Id ?? 0,
            },
            SwitchUnitsEffectInfo info => def with
            {
                First = PredicateReader.Read(info.FirstUnits.TargetPredicates, fault),
                Second = PredicateReader.Read(info.SecondUnits.TargetPredicates, fault),
            },
            _ => def,
        };
    }
}
