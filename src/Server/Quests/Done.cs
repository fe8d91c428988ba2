using Kesh.Content.Economy;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <summary>A deed for which only the number of times counts.</summary>
internal sealed record Done(TargetTypesE Type, int Times = 1) : IDeed
{
    public int Advance(TargetQuests target, int value) => target.TargetTypesType == Type ? value + Times : value;
}
