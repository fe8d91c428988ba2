using Kesh.Content.Battle.Talents;
using Kesh.Content.Records;

namespace Kesh.Simulation.Definitions;

/// <summary>
/// What a fight needs to know about a talent, with all references resolved. The times of a cast are in frames.
/// </summary>
public sealed class TalentDef
{
    public required int Id { get; init; }

    public required string Title { get; init; }

    /// <summary>
    /// The talent's record. It is used to show the fight, not to calculate it, because its values change when the
    /// content is loaded again.
    /// </summary>
    public required CardTalents Record { get; init; }

    public TriggersE Trigger { get; init; }

    /// <summary>Whether fights can use the talent. If not, its fault was logged when the content was read.</summary>
    internal bool CanBeCast { get; init; }

    internal ContentEntity? TriggerInfo { get; init; }

    /// <summary>Priority of a battle cry; the highest is cast first.</summary>
    internal int Priority { get; init; }

    /// <summary>
    /// Distance at which a talent that fires on contact is triggered, in rows. If a card has several such talents, the
    /// largest distance counts for all of them.
    /// </summary>
    internal float CollisionRadius { get; init; }

    /// <summary>Id of the group to which a lost buff must belong to trigger the talent; null means any buff.</summary>
    internal int? RemovedBuffGroup { get; init; }

    internal int CastFrames { get; init; }

    /// <summary>Time from the start of a cast to its effect.</summary>
    public int ApplyDelayFrames { get; init; }

    internal PredicateDef CasterPredicate { get; init; } = PredicateDef.Empty;

    internal PredicateDef[] CasterPredicates { get; init; } = [];

    internal PredicateDef TargetPredicate { get; init; } = PredicateDef.Empty;

    internal PredicateDef[] TargetPredicates { get; init; } = [];

    internal FxPaths CasterFx { get; init; }

    internal FxPaths TargetFx { get; init; }

    internal BuffDef[] CasterBuffs { get; set; } = [];

    public BuffDef[] TargetBuffs { get; internal set; } = [];

    /// <summary>The talent's filters, sorts and counts. Loading new content doesn't change this object.</summary>
    internal CardTalents.ConfStruct Conf { get; init; } = null!;

    /// <summary>
    /// Returns whether the talent never has an effect on the card's units, because it excludes a group to which the
    /// card belongs.
    /// </summary>
    public bool Spares(CardDef card)
    {
        var isSpared = TargetPredicate.Excludes(card);
        foreach (var predicate in TargetPredicates)
        {
            isSpared |= predicate.Excludes(card);
        }

        return isSpared;
    }

    public override string ToString() => Title;
}
