using Kesh.Content.Battle.Buffs;
using Kesh.Content.Records;
using DeactivationInfoE = Kesh.Content.Battle.Buffs.CardBuff.ConfStruct.DeactivationInfoE;
using EffectInfosE = Kesh.Content.Battle.Buffs.EffectsChoiceItem.EffectInfosE;

namespace Kesh.Simulation.Definitions;

/// <summary>What a fight needs to know about a buff.</summary>
public sealed class BuffDef
{
    public required int Id { get; init; }

    public required string Title { get; init; }

    /// <summary>
    /// The buff's record. It is used for the view and the statistics of a fight, but not to calculate the fight,
    /// because its values change when the content is loaded again.
    /// </summary>
    public required CardBuff Record { get; init; }

    public int[] Groups { get; init; } = [];

    public bool IsNotStackable { get; init; }

    /// <summary>Whether fights can use the buff. If not, its fault was logged when the content was read.</summary>
    internal bool CanBeApplied { get; init; }

    internal EffectDef[] Effects { get; init; } = [];

    /// <summary>Id of the group of buffs that this one removes from its unit; 0 if it removes none.</summary>
    public int RemovedGroup =>
        Array.Find(Effects, static effect => effect.Kind == EffectInfosE.DeactivateEffectGroupImpact)?.ReferenceId ?? 0;

    internal DeactivationInfoE DeactivationKind { get; init; }

    internal ContentEntity? Deactivation { get; init; }

    internal bool EndsOnActivation => DeactivationKind == DeactivationInfoE.OnActivation;

    internal NamedAnimation IdleAnimation { get; init; }

    internal NamedAnimation WalkAnimation { get; init; }

    internal NamedAnimation RunAnimation { get; init; }

    internal NamedAnimation AttackAnimation { get; init; }

    /// <summary>Whether the buff replaces one of its unit's animations.</summary>
    internal bool HasAnimations =>
        (IdleAnimation.Name ?? WalkAnimation.Name ?? RunAnimation.Name ?? AttackAnimation.Name) is not null;

    internal string ActivateAnimation { get; init; } = "";

    internal string DeactivateAnimation { get; init; } = "";

    internal FxPaths CasterFx { get; init; }

    internal FxPaths TargetFx { get; init; }

    public override string ToString() => Title;
}

/// <summary>An animation that replaces another one. Its name is null if nothing is replaced.</summary>
internal readonly record struct NamedAnimation(string? Name, int Priority)
{
    public static NamedAnimation Of(AnimationOverride record) =>
        new(string.IsNullOrEmpty(record.Data.Animation) ? null : record.Data.Animation, record.Data.Priority);
}
