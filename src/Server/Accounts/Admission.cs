using Kesh.Content.Economy;
using static Kesh.Content.Economy.RestrictionType.Restriction;

namespace Kesh.Server.Accounts;

/// <summary>
/// Checks whether a player meets the content's restrictions, such as those of offers and quests. Unlike the game, this
/// class also checks when the player registered and which build of the game they use.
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

        // If the build is unknown, all conditions on the build fail, even inverted ones.
        { ConditionIsBuildNum: true, ConditionAsBuildNum: { } builds } =>
            player.Build is { } build && RestrictionChecker.CheckBounds(build, builds.Min, builds.Max) != condition.Invert,
        _ => _common.CheckCondition(condition),
    };

    /// <summary>Returns null if the condition's mode is missing or unknown.</summary>
    private bool? IsMet(RegisterTime condition) => condition.Mode switch
    {
        RegisterTimeModePeriod period => period.StartTs <= player.Registered.UtcDateTime && player.Registered.UtcDateTime <= period.EndTs,
        RegisterTimeModeElapsed elapsed => now - player.Registered >= TimeSpan.FromSeconds(elapsed.Diff),
        _ => null,
    };
}
