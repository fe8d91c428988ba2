using Kesh.Client.Battle.Match.Messages;
using Kesh.Content;
using Kesh.Simulation;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>The battle's mobs between its fights, in the logic frame.</summary>
public sealed class MobsManager(Storage storage, BattleContext battleContext)
{
    /// <summary>The living ones, as the next fight finds them.</summary>
    public List<PlacedMob> Mobs { get; } = [];

    /// <summary>At the start of a battle, from what the master says. Unknown kinds are left out.</summary>
    public void Place(IEnumerable<MobData> mobs)
    {
        Mobs.Clear();
        Mobs.AddRange(
            from mob in mobs
            where storage.SpecialCells.ContainsKey(mob.SpecialCellId)
            select new PlacedMob(mob.SpecialCellId, mob.Coords) { UniqId = battleContext.GetNextSpawnedUnitId() });
    }

    /// <param name="cell">As that team sees it.</param>
    /// <param name="team">Whose half it is.</param>
    public bool IsBusyByMob(Coords cell, Team team)
    {
        var coords = team == Team.Blue ? cell : cell.Transpose(battleContext.Field);
        foreach (var mob in Mobs)
        {
            if (mob.Coords == coords && mob.Condition is not { Hp: <= 0 } && IsInTheWay(mob))
            {
                return true;
            }
        }

        return false;
    }

    private bool IsInTheWay(PlacedMob mob) =>
        storage.SpecialCells[mob.SpecialCellId].Conf.Card?.CardType != Content.Battle.CardType.Device;
}
