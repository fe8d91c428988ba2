using Kesh.Content;
using Kesh.Simulation;
using Kesh.Simulation.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Benchmarks.Balance;

/// <summary>Runs the fights of single rounds between two squads, and records what the cards do in them.</summary>
internal sealed class BalanceFight(Storage storage, FightContent content) : IFightEvents
{
    private const int Rows = 4;
    private const int Cols = 5;
    private const int Frames = 40 * 60;

    private static readonly FieldGeometry Field = new(Rows * 2, Cols);
    private static readonly Coords MobCell = new(Rows - 1, 0);

    public HashSet<int> BuffsSeen { get; } = [];

    public Dictionary<int, long> Damage { get; } = [];

    /// <summary>
    /// Length of each fight so far, in seconds. A fight ends when a castle falls, or after 40 seconds.
    /// </summary>
    public List<double> Lengths { get; } = [];

    public List<string> Faults { get; } = [];

    /// <summary>Runs a fight. Returns 1 if Blue wins, 0 if Red wins, and 0.5 for a draw.</summary>
    /// <param name="modifier">Talent of an adventure modifier; null for none.</param>
    public double Run(int[] blue, int[] red, int level, Random random, TalentDef? modifier = null, int castleHp = 1000)
    {
        var fight = new FightSim(
            new()
            {
                Content = content,
                Field = Field,
                Seed = random.Next(),
                Blue = Place(blue, 1, level, random),
                Red = Place(red, 101, level, random),
                BlueCastleHp = castleHp,
                RedCastleHp = castleHp,
                Players = [new(1, 1000), new(2, 1000)],
                ModifierTalents = modifier is null ? [] : [modifier],
                Mobs = [.. content.MobCards.Keys.SelectMany(cell => new PlacedMob[] { new(cell, MobCell), new(cell, MobCell.Transpose(Field)) })],
            },
            this);
        while (fight.Frame < Frames && fight.Step())
        {
        }

        Lengths.Add(fight.Frame / 60d);
        return (Math.Sign(fight.BlueCastleHp - fight.RedCastleHp) + 1) / 2d;
    }

    void IFightEvents.BuffAdded(Buff buff) => BuffsSeen.Add(buff.Card.Id);

    void IFightEvents.UnitDamaged(in BattleUnitDamageInfo info)
    {
        if (info.Attacker is { } attacker)
        {
            Damage[attacker.Card.Id] = Damage.GetValueOrDefault(attacker.Card.Id) + info.TakenDamage;
        }
    }

    void IFightEvents.Log(FightLogLevel level, string line)
    {
        if (level == FightLogLevel.Error)
        {
            Faults.Add(line);
        }
    }

    /// <summary>Places each card in the best row that still has room, in a random column.</summary>
    private PlacedUnit[] Place(int[] cards, int firstId, int level, Random random)
    {
        var taken = new bool[Rows, Cols];
        taken[MobCell.Row, MobCell.Col] = true;
        var units = new List<PlacedUnit>();
        foreach (var card in cards)
        {
            foreach (var line in storage.Cards[card].Lines)
            {
                var row = Rows - (int)line.Line;
                var free = Enumerable.Range(0, Cols).Where(col => !taken[row, col]).ToArray();
                if (free.Length > 0)
                {
                    var col = free[random.Next(free.Length)];
                    taken[row, col] = true;
                    var upgrades = storage.Cards[card].Rarity!.Upgrades.Count;
                    units.Add(new(firstId + units.Count, card, new Coords(row, col))
                    {
                        LevelIndex = level * upgrades / 12, OwnerId = firstId > 100 ? 2 : 1,
                    });
                    break;
                }
            }
        }

        return [.. units];
    }
}
