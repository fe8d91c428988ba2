using Kesh.Content.Battle.Buffs;
using Kesh.Content.Records;
using EffectInfosE = Kesh.Content.Battle.Buffs.EffectsChoiceItem.EffectInfosE;

namespace Kesh.Simulation.Definitions;

/// <summary>One effect of a buff. It names other records by their ids.</summary>
/// <param name="Info">The effect's parameters. Loading new content doesn't change this object.</param>
internal sealed record EffectDef(EffectInfosE Kind, ContentEntity Info)
{
    /// <summary>Id of the group, bullet or card that the effect names; 0 if there is no such record.</summary>
    public int ReferenceId { get; init; }

    /// <summary>
    /// Id of the card that a spawn effect uses instead of <see cref="ReferenceId"/>; 0 if there is no such card.
    /// </summary>
    public int SourceId { get; init; }

    /// <summary>Predicates for the first unit of each pair, if the effect works on pairs.</summary>
    public PredicateDef[] First { get; init; } = [];

    /// <summary>Predicates for the second unit of each pair.</summary>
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
