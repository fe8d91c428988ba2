using Kesh.Content.Battle.Buffs;
using DeactivationInfoE = Kesh.Content.Battle.Buffs.CardBuff.ConfStruct.DeactivationInfoE;

namespace Kesh.Simulation.Buffs.Deactivations;

internal static class DeactivationFactory
{
    /// <summary>Creates the rule that ends a buff. Returns null if only its effects or a removal can end it.</summary>
    public static Deactivation? Create(Buff buff) => buff.Card.DeactivationKind switch
    {
        DeactivationInfoE.ByDuration => new ByDurationDeactivation(buff.Card.Deactivation as DeactDurationInfo, buff),
        DeactivationInfoE.OnActivation => OnActivationDeactivation.Instance,
        DeactivationInfoE.ByReachedDistance => new ByReachedDistanceDeactivation(Info<DeactDistanceInfo>(buff), buff),
        DeactivationInfoE.ByAttack => new ByAttackDeactivation(Info<DeactAttackInfo>(buff), buff),
        DeactivationInfoE.ColumnAccompanied => new ColumnAccompaniedDeactivation(buff),
        DeactivationInfoE.OnAttacked => new OnAttackedDeactivation(Info<DeactOnAttackedInfo>(buff), buff),
        DeactivationInfoE.StopMoving => new StopMovingDeactivation(buff),
        DeactivationInfoE.OnStateChanged => new OnStateChangedDeactivation(Info<DeactOnStateChangedInfo>(buff), buff),
        DeactivationInfoE.OnCastleDamaged =>
            new OnCastleDamagedDeactivation(Info<DeactOnCastleDamagedInfo>(buff), buff),
        // These need no rule, because every buff ends when none of its effects is active.
        DeactivationInfoE.EffectsNotActive or DeactivationInfoE.Never => null,
        var kind => throw new InvalidOperationException($"No buff deactivation for {kind}"),
    };

    private static T Info<T>(Buff buff)
        where T : class => (T)(object)buff.Card.Deactivation!;
}
