using Kesh.Content.Economy;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <summary>The player is there for the first time on a day.</summary>
/// <param name="IsNext">He was there on the day before, too.</param>
internal sealed record DayBegun(bool IsNext) : IDeed
{
    public int Advance(TargetQuests target, int value) => target.TargetTypesType switch
    {
        TargetTypesE.LOGIN => value + 1,
        TargetTypesE.LOGINCHAIN => IsNext ? value + 1 : 1,
        _ => value,
    };
}
