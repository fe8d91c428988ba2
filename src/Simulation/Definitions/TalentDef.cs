using Kesh.Content.Battle.Talents;
using Kesh.Content.Records;

namespace Kesh.Simulation.Definitions;

/// <summary>What a fight needs of a talent, with its times in frames and every reference resolved.</summary>
public sealed class TalentDef
{
    public required int Id { get; init; }

    public required string Title { get; init; }

    /// <summary>The record it was made from, for whoever shows it. It changes with the store.</summary>
    public required CardTalents Record { get; init; }

    public TriggersE Trigger { get; init; }

    /// <summary>False for a talent that the content describes wrongly; the log said so when it was loaded.</summary>
    internal bool CanBeCast { get; init; }

    internal ContentEntity? TriggerInfo { get; init; }

    /// <summary>Of a battle cry: the highest is cast first.</summary>
    internal int Priority { get; init; }

    /// <summary>Of a talent that fires on contact, in rows.</summary>
    internal float CollisionRadius { get; init; }

    /// <summary>The group whose removal fires the talent; none: any.</summary>
    internal int? RemovedBuffGroup { get; init; }

    internal int CastFrames { get; init; }

    internal int ApplyDelayFrames { get; init; }

    internal PredicateDef CasterPredicate { get; init; } = PredicateDef.Empty;

    internal PredicateDef[] CasterPredicates { get; init; } = [];

    internal PredicateDef TargetPredicate { get; init; } = PredicateDef.Empty;

    internal PredicateDef[] TargetPredicates
    {
        get;
        init
        {
            field = value;
            TargetSide = value.Select(predicate => predicate.Side).FirstOrDefault(side => side is not null);
        }
    }
    = [];

    /// <summary>True: only the caster's own side can be a target; false: only others.</summary>
    internal bool? TargetSide { get; private init; }

    /// <summary>Nothing else is asked of its targets.</summary>
    internal bool AsksOnlyForSide => TargetPredicate.Conditions.Length == 0
        && TargetPredicates is [{ Side: not null, Conditions.Length: 1 }];

    /// <summary>Whatever its filter finds: only the caster can be its target.</summary>
    internal bool IsForCasterOnly => TargetPredicate.IsForCasterOnly
        || (TargetPredicates.Length > 0 && TargetPredicates[0].IsForCasterOnly);

    internal FxPaths CasterFx { get; init; }

    internal FxPaths TargetFx { get; init; }

    internal BuffDef[] CasterBuffs { get; set; } = [];

    internal BuffDef[] TargetBuffs { get; set; } = [];

    /// <summary>
    /// Filters, sorts and counts. A record that is read anew gets new parts: these stay as they were when the content was
    /// loaded.
    /// </summary>
    internal CardTalents.ConfStruct Conf { get; init; } = null!;

    public override string ToString() => Title;
}
