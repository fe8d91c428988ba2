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

/// <summary>
/// Keeps the battle's mobs, which belong to no player, between the fights. Their cells are given as Blue sees them.
/// </summary>
public sealed class MobsManager(Storage storage, BattleContext battleContext, Tweaks tweaks)
{
    /// <summary>Living mobs, in the state in which they start the next fight.</summary>
    public List<PlacedMob> Mobs { get; } = [];

    /// <summary>Chooses the mobs of a new battle. Only the master does this.</summary>
    public List<MobData> Generate(IEnumerable<Player> players) => CreateGenerator()
        .Generate(Describe(players), onBlue: !tweaks.ForceSkipBlueMobs, onRed: !tweaks.ForceSkipRedMobs)
        .ConvertAll(Describe);

    /// <summary>Whether the rules allow this number of mobs on each half, in a battle of these players.</summary>
    public bool CanPlace(IReadOnlyCollection<MobData> mobs, IEnumerable<Player> players)
    {
        var most = CreateGenerator().CountMostOnHalf(Describe(players));
        var onBlue = mobs.Count(mob => mob.Coords.Row < battleContext.Field.Rows / 2);
        return onBlue <= most && mobs.Count - onBlue <= most;
    }

    /// <summary>Returns the mobs for the message that starts the battle.</summary>
    public List<MobData> Describe() => Mobs.ConvertAll(Describe);

    /// <summary>
    /// Places the mobs that the master has chosen for a new battle. Mobs of unknown kinds are ignored.
    /// </summary>
    public void Place(IEnumerable<MobData> mobs)
    {
        // A new master may choose again. The new mobs get the ids of the previous ones, because some players may not
        // have received those.
        battleContext.LastSpawnedUnitId -= Mobs.Count;
        Mobs.Clear();
        Mobs.AddRange(
            from mob in mobs
            where storage.SpecialCells.ContainsKey(mob.SpecialCellId)
            select new PlacedMob(mob.SpecialCellId, mob.Coords) { UniqId = battleContext.GetNextSpawnedUnitId() });
    }

    /// <param name="cell">Cell as the team sees it.</param>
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

    private static List<FightPlayer> Describe(IEnumerable<Player> players) =>
        [.. players.Select(static player => new FightPlayer(player.PlayerId, player.RatingMax))];

    private static MobData Describe(PlacedMob mob) => new() { SpecialCellId = mob.SpecialCellId, Coords = mob.Coords };

    private MobsGenerator CreateGenerator() =>
        new(storage, battleContext.Rules, battleContext.Field, new FightRandom(SharedRandom.Range(0, int.MaxValue)), Log.Error);

    private bool IsInTheWay(PlacedMob mob) =>
        storage.SpecialCells[mob.SpecialCellId].Conf.Card?.CardType != Content.Battle.CardType.Device;
}
