using Kesh.Content.Economy;
using static Kesh.Content.Economy.RestrictionType.Restriction;

namespace Kesh.Server.Accounts;

/// <summary>
/// Whom something is for. Besides what the game can judge, too, the server knows since when somebody plays, and with which build.
/// </summary>
internal sealed class Admission(Player player, DateTimeOffset now)
{
    private readonly RestrictionChecker _common = new(player);

    public bool IsOpen(IReadOnlyList<RestrictionType> restrictions) => restrictions.All(restriction =>
        restriction.Data.CheckType == ConditionCheckTypesE.or
            ? restriction.Data.Conditions.Exists(IsMet)
            : restriction.Data.Conditions.TrueForAll(IsMet));

    private bool IsMet(ConditionStruct condition) => condition switch
    {
        { Condition: RegisterTime time } => IsMet(time) is { } isMet && isMet != condition.Invert,

        // Of a game that hasn't logged in yet nobody knows the build.
        { ConditionIsBuildNum: true, ConditionAsBuildNum: { } builds } =>
            player.Build is { } build && RestrictionChecker.CheckBounds(build, builds.Min, builds.Max) != condition.Invert,
        _ => _common.CheckCondition(condition),
    };

    /// <summary>None when it doesn't say what is asked.</summary>
    private bool? IsMet(RegisterTime condition) => condition.Mode switch
    {
        RegisterTimeModePeriod period => period.StartTs <= player.Registered.UtcDateTime && player.Registered.UtcDateTime <= period.EndTs,
        RegisterTimeModeElapsed elapsed => now - player.Registered >= TimeSpan.FromSeconds(elapsed.Diff),
        _ => null,
    };
}
