using Kesh.Content.Battle.Buffs;
using Kesh.Content.Records;
using DeactivationInfoE = Kesh.Content.Battle.Buffs.CardBuff.ConfStruct.DeactivationInfoE;

namespace Kesh.Simulation.Definitions;

/// <summary>What a fight needs of a buff's template.</summary>
public sealed class BuffDef
{
    public required int Id { get; init; }

    public required string Title { get; init; }

    /// <summary>The record it was made from, for whoever shows it. It changes with the store.</summary>
    public required CardBuff Record { get; init; }

    public int[] Groups { get; init; } = [];

    public bool IsNotStackable { get; init; }

    /// <summary>False for a buff that the content describes wrongly: it is dropped. The log said so on loading.</summary>
    internal bool CanBeApplied { get; init; }

    internal EffectDef[] Effects { get; init; } = [];

    internal DeactivationInfoE DeactivationKind { get; init; }

    internal ContentEntity? Deactivation { get; init; }

    internal bool EndsOnActivation => DeactivationKind == DeactivationInfoE.OnActivation;

    internal NamedAnimation IdleAnimation { get; init; }

    internal NamedAnimation WalkAnimation { get; init; }

    internal NamedAnimation RunAnimation { get; init; }

    internal NamedAnimation AttackAnimation { get; init; }

    /// <summary>Whether its unit stands, walks, runs or strikes in another way.</summary>
    internal bool HasAnimations =>
        (IdleAnimation.Name ?? WalkAnimation.Name ?? RunAnimation.Name ?? AttackAnimation.Name) is not null;

    internal string ActivateAnimation { get; init; } = "";

    internal string DeactivateAnimation { get; init; } = "";

    internal FxPaths CasterFx { get; init; }

    internal FxPaths TargetFx { get; init; }

    public override string ToString() => Title;
}

/// <summary>An animation in place of another; without a name there is none.</summary>
internal readonly record struct NamedAnimation(string? Name, int Priority)
{
    public static NamedAnimation Of(AnimationOverride record) =>
        new(string.IsNullOrEmpty(record.Data.Animation) ? null : record.Data.Animation, record.Data.Priority);
}
