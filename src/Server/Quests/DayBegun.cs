using Kesh.Content.Economy;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <summary>The player plays for the first time on this day.</summary>
/// <param name="IsNext">Whether they also played on the day before.</param>
internal sealed record DayBegun(bool IsNext) : IDeed
{
    public int Advance(TargetQuests target, int value) => target.TargetTypesType switch
    {
        TargetTypesE.LOGIN => value + 1,
        TargetTypesE.LOGINCHAIN => IsNext ? value + 1 : 1,
        _ => value,
    };
}
