using Kesh.Content.Economy;
using static Kesh.Content.Economy.RestrictionType.Restriction;

namespace Kesh.Server.Accounts;

/// <summary>
/// Checks whether a player meets restrictions. Unlike the game, it also checks the time of registration and the game's
/// build.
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

        // The build is unknown before the first login, and if the game's version doesn't end with a number.
        { ConditionIsBuildNum: true, ConditionAsBuildNum: { } builds } =>
            player.Build is { } build && RestrictionChecker.CheckBounds(build, builds.Min, builds.Max) != condition.Invert,
        _ => _common.CheckCondition(condition),
    };

    /// <summary>Returns null if the condition contains no time.</summary>
    private bool? IsMet(RegisterTime condition) => condition.Mode switch
    {
        RegisterTimeModePeriod period => period.StartTs <= player.Registered.UtcDateTime && player.Registered.UtcDateTime <= period.EndTs,
        RegisterTimeModeElapsed elapsed => now - player.Registered >= TimeSpan.FromSeconds(elapsed.Diff),
        _ => null,
    };
}
