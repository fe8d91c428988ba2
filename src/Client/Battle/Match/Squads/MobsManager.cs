using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Foundation.Debugging;
using Kesh.Content;
using Kesh.Core.Chance;
using Kesh.Runtime;
using Kesh.Simulation;
using Kesh.Simulation.Field;
using Kesh.Simulation.Modes;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>The battle's mobs between its fights, in the logic frame.</summary>
public sealed class MobsManager(Storage storage, BattleContext battleContext, Tweaks tweaks)
{
    /// <summary>The living ones, as the next fight finds them.</summary>
    public List<PlacedMob> Mobs { get; } = [];

    /// <summary>For the master: where the mobs of a new battle stand.</summary>
    public List<MobData> Generate(IEnumerable<Player> players)
    {
        var generator = new MobsGenerator(
            storage, battleContext.Rules, battleContext.Field, new FightRandom(SharedRandom.Range(0, int.MaxValue)), Log.Error);
        var mobs = generator.Generate(
            [.. players.Select(player => new FightPlayer(player.PlayerId, player.RatingMax))],
            onBlue: !tweaks.ForceSkipBlueMobs,
            onRed: !tweaks.ForceSkipRedMobs);
        return mobs.ConvertAll(mob => new MobData { SpecialCellId = mob.SpecialCellId, Coords = mob.Coords });
    }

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
