/*
 * Runs whole fights on content compiled from the game's assets and checks rules that must hold
 * whichever cards it contains. Load compiles and reads the content anew for each test, and the
 * tests pick cards and modifiers by their properties instead of fixed ids. They then build a
 * FightSim and step it frame by frame until a condition on its castles or units is met. Complaints
 * collects log lines, but only the first test looks at them.
 */
using Kesh.Content.Battle;
using Kesh.Content.Battle.Buffs;
using Kesh.Content.Compiler;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;
using TriggersE = Kesh.Content.Battle.Talents.CardTalents.ConfStruct.TriggersE;

namespace Kesh.Simulation.Tests;

/// <summary>Tests fights with the game's own cards.</summary>
public class RealCardsTests
{
    [Fact]
    public void Every_card_fights_without_a_line_in_the_log()
    {
        // One instance serves the loading and all fights, so a line logged while the content is
        // read fails the test too.
        var complaints = new Complaints();
        var content = Load(complaints);
        var cards = content.Cards.Values.Where(card => card.Record.ShowInDeck).ToList();
        var field = new FieldGeometry(8, 5);
        Assert.All(cards, card => Assert.True(card.Animations["atack"] > 0f, card.Title));

        for (var seed = 0; seed < 40; seed++)
        {
            // The squads come from this generator in the order Blue, then Red. Swapping the two
            // initializers below would give a seed other squads.
            var random = new FightRandom(seed);
            var fight = new FightSim(
                new()
                {
                    Content = content, Field = field, Seed = seed, Blue = Draw(1), Red = Draw(101), BlueCastleHp = 2000,
                    RedCastleHp = 2000, Players = [new(1, 0), new(101, 9999)],
                    ModifierTalents = [.. content.Talents.Values.Where(talent => talent.Record.Conf.TriggerIsPreFight && seed % 4 == 0)],
                },
                complaints);

            // Most fights reach a castle within 40 seconds. Two strong squads need longer.
            while (fight.Frame < (IsCastleHit() ? 2400 : 20_000) && fight.Step())
            {
            }

            Assert.Empty(complaints.Lines);
            Assert.True(IsCastleHit(), $"Nobody gets anywhere in fight {seed}");

            // The loop asks this before each step. A first hit in frame 500 lets the fight run on
            // to frame 2400, but one in frame 3000 ends it there.
            bool IsCastleHit() => fight.BlueCastleHp < 2000 || fight.RedCastleHp < 2000;

            List<PlacedUnit> Draw(int owner)
            {
                var squad = new List<PlacedUnit>();
                for (var i = 0; i < 12; i++)
                {
                    var card = random.Pick(cards);
                    // The field is built again from the squad so far, so that the choice of a cell
                    // can consider the units already drawn.
                    var cell = new SquadField(field, content, squad).GetNewUnitCoords(card, random);
                    // Ids are 1 to 12 for blue and 101 to 112 for red, so they don't collide.
                    // Levels go from 0 to 5 with the seed.
                    squad.Add(new(owner + i, card.Id, cell) { OwnerId = owner, LevelIndex = seed % 6 });
                }

                return squad;
            }
        }
    }

    /// <summary>A battle cry delays the fight. The modifier's time must not pass during this delay.</summary>
    [Fact]
    public void A_modifier_that_stops_enemies_does_so_for_its_whole_time_after_the_battle_cries()
    {
        var content = Load(new Complaints());
        var crier = content.Cards.Values.FirstOrDefault(
            static card => card.Talents.Any(static talent => talent is { Trigger: TriggersE.BattleCry, CastFrames: > 0 }));
        // If nothing matches, the default pair has a null modifier, which skips the test.
        var (modifier, seconds) = content.Talents.Values.Select(talent => (talent, FindRest(talent))).FirstOrDefault(static found => found.Item2 > 0f);
        Assert.SkipWhen(crier == null || modifier == null, "No card has a battle cry that takes time, or no modifier stops enemies");
        // The battle cry delays both fights, so the subtraction removes it. With a cry of 90
        // frames and a rest of 2 seconds, the enemy walks at frames 90 and 210, and 120 frames are
        // 2 seconds. If the rest ran during the cry, only 30 frames would remain.
        Assert.Equal(seconds, (FindFirstStep(modifier) - FindFirstStep()) * LogicFrames.Length, 0.05f);

        // Returns the time for which a modifier stops enemies when the fight begins, in seconds; 0 if it doesn't.
        float FindRest(TalentDef talent) => talent.Record.Conf.TriggerIsPreFight
            ? talent.TargetBuffs.SelectMany(static buff => buff.Record.Conf.Effects).Select(static effect => effect.Effects)
                .OfType<ApplyBuffsAfterTimeEffectInfo>().SelectMany(static effect => effect.Buffs)
                .Select(id => (content.Buffs[id].Record.Conf.Deactivation as DeactDurationInfo)?.Duration ?? 0f).FirstOrDefault()
            : 0f;

        // Returns the frame in which the red unit first walks. Without arguments it gives the
        // baseline without modifiers.
        int FindFirstStep(params TalentDef[] modifiers)
        {
            var fight = new FightSim(new()
            {
                Content = content, Field = new FieldGeometry(8, 5), BlueCastleHp = 2000, RedCastleHp = 2000,
                Blue = [new(1, crier.Id, new Coords(0, 0))],
                Red = [new(101, FindFighter(content).Id, new Coords(0, 0))], ModifierTalents = modifiers,
            });
            var enemy = fight.Units.Single(static unit => unit.UniqId == 101);
            while (enemy.State != BattleUnitStatesE.Movement && fight.Step())
            {
            }

            return fight.Frame;
        }
    }

    [Fact]
    public void Modifiers_neither_carry_fighters_past_each_other_nor_move_a_building()
    {
        var content = Load(new Complaints());
        var (fighter, building) = (FindFighter(content).Id, content.Cards.Values.First(static card => card.Speed == 0f).Id);
        foreach (var modifier in content.Talents.Values.Where(static talent => talent.Record.Conf.TriggerIsPreFight))
        {
            var fight = new FightSim(new()
            {
                Content = content, Field = new FieldGeometry(8, 5), BlueCastleHp = 2000, RedCastleHp = 2000,
                Blue = [new(1, fighter, new Coords(3, 0)), new(2, building, new Coords(3, 1))],
                Red = [new(101, fighter, new Coords(3, 4))], ModifierTalents = [modifier],
            });
            // The units are looked up before the first step, while all three must be present.
            // Single throws if one was left out.
            var (one, thing, other) = (Find(1), Find(2), Find(101));
            var place = thing.LogicPosition;
            while (one.Hp > 0 && other.Hp > 0 && fight.Step())
            {
                // Blue starts at the smaller Y, so the order must stay strict: even equal
                // positions fail.
                Assert.True(one.LogicPosition.Y < other.LogicPosition.Y, $"With {modifier.Title}, two fighters pass each other in frame {fight.Frame}");
                Assert.True(thing.LogicPosition == place, $"{modifier.Title} moves a building");
            }

            BattleUnit Find(int id) => fight.Units.Single(unit => unit.UniqId == id);
        }
    }

    /// <summary>Returns a card that walks to its enemies and has no talent with which it could move them.</summary>
    private static CardDef FindFighter(FightContent content) => content.Cards.Values.First(static card => card is
    {
        // The list pattern accepts no talent or exactly one that triggers on damage. A second
        // talent of any kind rules the card out.
        Type: CardType.Unit, Attack: AttackKind.Melee, Speed: > 0f, Talents: [] or [{ Trigger: TriggersE.OnDamageEnemy }], StartBuffs: [],
    });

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

        /// <summary>
        /// The level is ignored, so even a harmless message counts as a complaint.
        /// </summary>
        void IFightEvents.Log(FightLogLevel level, string line) => Lines.Add(line);
    }
}
