using Kesh.Content.Battle;
using Kesh.Content.Compiler;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Tests;

/// <summary>Tests fights with the game's own cards.</summary>
public class RealCardsTests
{
    [Fact]
    public void Every_card_fights_without_a_line_in_the_log()
    {
        var complaints = new Complaints();
        var content = Load(complaints);
        var cards = content.Cards.Values.Where(card => card.Record.ShowInDeck).ToList();
        var field = new FieldGeometry(8, 5);
        Assert.All(cards, card => Assert.True(card.Animations["atack"] > 0f, card.Title));

        for (var seed = 0; seed < 40; seed++)
        {
            var random = new FightRandom(seed);
            var fight = new FightSim(
                new()
                {
                    Content = content, Field = field, Seed = seed, Blue = Draw(1), Red = Draw(101), BlueCastleHp = 2000,
                    RedCastleHp = 2000, Players = [new(1, 0), new(101, 9999)],
                    ModifierTalents = [.. content.Talents.Values.Where(talent => talent.Record.Conf.TriggerIsPreFight && seed % 4 == 0)],
                },
                complaints);
            while (fight.Frame < 2400 && fight.Step())
            {
            }

            Assert.True(fight.BlueCastleHp < 2000 || fight.RedCastleHp < 2000, $"Nobody gets anywhere in fight {seed}");

            List<PlacedUnit> Draw(int owner)
            {
                var squad = new List<PlacedUnit>();
                for (var i = 0; i < 12; i++)
                {
                    var card = random.Pick(cards);
                    var cell = new SquadField(field, content, squad).GetNewUnitCoords(card, random);
                    squad.Add(new(owner + i, card.Id, cell) { OwnerId = owner, LevelIndex = seed % 6 });
                }

                return squad;
            }
        }

        Assert.Empty(complaints.Lines);
    }

    /// <summary>
    /// The battle cry of Lamplighter delays the fight. The modifier's time must not pass during this delay.
    /// </summary>
    [Fact]
    public void The_modifier_After_Lunch_stops_enemies_for_its_whole_time_after_the_battle_cries()
    {
        var content = Load(new Complaints());
        const int lamplighter = 10;
        const int panLad = 1;
        const int modifier = 411;
        Assert.Equal(1.5f, (FindFirstStep(content.Talents[modifier]) - FindFirstStep()) * LogicFrames.Length, 0.05f);

        int FindFirstStep(params TalentDef[] modifiers)
        {
            var fight = new FightSim(new()
            {
                Content = content, Field = new FieldGeometry(8, 5), BlueCastleHp = 2000, RedCastleHp = 2000,
                Blue = [new(1, lamplighter, new Coords(0, 0))],
                Red = [new(101, panLad, new Coords(0, 0))], ModifierTalents = modifiers,
            });
            var enemy = fight.Units.Single(static unit => unit.UniqId == 101);
            while (enemy.State != BattleUnitStatesE.Movement && fight.Step())
            {
            }

            return fight.Frame;
        }
    }

    [Fact]
    public void Modifiers_that_move_everybody_neither_carry_fighters_past_each_other_nor_move_a_kettle()
    {
        var content = Load(new Complaints());
        const int panLad = 1;
        const int kettle = 9;
        foreach (var modifier in (int[])[301, 302, 303, 311, 312, 313])
        {
            var fight = new FightSim(new()
            {
                Content = content, Field = new FieldGeometry(8, 5), BlueCastleHp = 2000, RedCastleHp = 2000,
                Blue = [new(1, panLad, new Coords(3, 0)), new(2, kettle, new Coords(3, 1))],
                Red = [new(101, panLad, new Coords(3, 4))], ModifierTalents = [content.Talents[modifier]],
            });
            var (one, thing, other) = (Find(1), Find(2), Find(101));
            var place = thing.LogicPosition;
            while (one.Hp > 0 && other.Hp > 0 && fight.Step())
            {
                Assert.True(one.LogicPosition.Y < other.LogicPosition.Y, $"With {modifier}, two fighters pass each other in frame {fight.Frame}");
                Assert.True(thing.LogicPosition == place, $"{modifier} moves a kettle");
            }

            BattleUnit Find(int id) => fight.Units.Single(unit => unit.UniqId == id);
        }
    }

    private static FightContent Load(Complaints complaints)
    {
        var assets = Path.GetFullPath(Path.Combine(FrozenFights.Folder(), "../../../assets"));
        var compiler = new ContentCompiler();
        compiler.Compile(assets);
        return FightContentReader.Read(
            compiler.Load("en"),
            AnimationTable.Parse(File.ReadAllText(Path.Combine(assets, "facts/animations.json"))),
            complaints.Lines.Add);
    }

    private sealed class Complaints : IFightEvents
    {
        public List<string> Lines { get; } = [];

        void IFightEvents.Log(FightLogLevel level, string line) => Lines.Add(line);
    }
}
