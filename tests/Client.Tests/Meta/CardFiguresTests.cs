using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Ui.Roles;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Battle.Talents;
using Kesh.Core.Formulas;
using Kesh.Runtime;
using Kesh.Simulation;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Client.Tests.Meta;

/// <summary>Compares the numbers in a card's window with what its unit really does on the field.</summary>
public sealed class CardFiguresTests
{
    private const int Jar = 103;

    /// <summary>
    /// Talents with which cards don't attack as the numbers in their window say. The window describes them. They belong
    /// to Gran Potlid, the oven, the golem and the fiddler.
    /// </summary>
    private static readonly int[] NeverPlain = [51, 52, 181, 182, 191, 192, 201];

    private readonly Storage _storage = new();
    private readonly FightContent _content;

    public CardFiguresTests()
    {
        _storage.UseFolder(Path.Combine(System.AppContext.BaseDirectory, "content"));
        _storage.Cards[Jar].Hp = 10_000;
        _content = FightContentReader.Read(
            _storage, AnimationTable.Parse(File.ReadAllText(AssetFolder.Path("facts", "animations.json"))), static _ => { });
    }

    /// <summary>Id of a card that walks to its enemies without using a talent on the way.</summary>
    private int Walker => DeckCards.Where(static card => card is { AttackTypeIsMelee: true, Speed: > 0f, StartBuffs.Count: 0 }
        && card.Talents.All(static talent => talent!.Conf.TriggerIsOnDamageEnemy)).Min(static card => card.Id);

    private IEnumerable<Cards> DeckCards => _storage.Cards.Values.Where(static card => card.ShowInDeck);

    [Theory]
    [InlineData(0)]
    [InlineData(3)]
    public void The_numbers_in_a_cards_window_are_those_of_the_fight(int level)
    {
        foreach (var card in DeckCards)
        {
            var hits = new Hits(1);
            var fight = Start(hits, new PlacedUnit(1, card.Id, new Coords(3, 2)) { LevelIndex = level, OwnerId = 1000 });
            var shown = StatVarCreator.CreateVars(card, level);
            Assert.Equal(shown["hp"], fight.Units[0].FullHp);
            while (fight.Frame < 400 && fight.Step())
            {
            }

            if (!card.Talents.Ids.ContainsAny(NeverPlain))
            {
                Assert.Equal(shown["damage"], hits.All[0].Damage);

                // Talents and burning cause other hits between two attacks. These have other damage and are left out.
                var blows = hits.All.Where(hit => hit.Damage == hits.All[0].Damage).ToList();
                var pause = blows.Zip(blows.Skip(1), static (one, next) => next.Frame - one.Frame).Min();
                Assert.Equal((float)shown["attack_speed"], pause / 60f, 0.03f);
            }
        }
    }

    [Fact]
    public void Units_on_marked_cells_get_the_shown_bonus_and_units_walk_at_the_shown_speed()
    {
        foreach (var card in DeckCards)
        {
            // Chooses a marked cell behind or beside the unit if there is one.
            var cell = card.Buffs.Find(static buff => buff.Y <= 0) ?? card.Buffs[0];
            var fight = Start(
                new Hits(1),
                new PlacedUnit(1, card.Id, new Coords(1, 2)) { OwnerId = 1000 },
                new PlacedUnit(3, Walker, new Coords(1 + cell.Y, 2 + cell.X)) { OwnerId = 1000 });
            Assert.Equal(1f + card.BuffFactor, fight.Units.First(static unit => unit.UniqId == 3).BuffFactor, 0.0001f);
            Assert.Equal(StateRole.Buff, BuffGrid.GetCells(card)[((2 - cell.Y) * 5) + 2 + cell.X]);
        }

        var walk = Start(new Hits(1), new PlacedUnit(1, Walker, new Coords(0, 2)) { OwnerId = 1000 });
        RunTo(walk, 60);
        var start = walk.Units[0].LogicPosition.Y;
        RunTo(walk, 120);
        Assert.Equal(_storage.Cards[Walker].Speed, walk.Units[0].LogicPosition.Y - start, 0.02f);
    }

    /// <summary>
    /// A card's text shows only whole numbers. If a stun lasted 1.5 seconds, the text would say 1 second.
    /// </summary>
    [Fact]
    public void Numbers_in_the_texts_of_cards_arent_cut_off()
    {
        var formulas = new FormulaManager();
        formulas.SetStorage(_storage);
        var lost = DeckCards.SelectMany(static card => card.Talents).OfType<CardTalents>()
            .SelectMany(static talent => talent.Formuls, static (talent, item) => (talent, item))
            .Select(entry => (entry.talent.Title, entry.item.Formula, Value: formulas.CalcAsFloat(entry.item.Formula)))
            .Where(static entry => entry.Value != MathF.Truncate(entry.Value) || entry.Value <= 0f)
            .Select(static entry => $"{entry.Title}: {entry.Formula} is {entry.Value}").Distinct().ToList();
        Assert.True(lost.Count == 0, $"""
            The texts of these talents show only whole numbers, so they would be wrong. Change the effect, or the formula in cardTalents.jsonc:
                {string.Join("\n    ", lost)}
            """);
    }

    private static void RunTo(FightSim fight, int frame)
    {
        while (fight.Frame < frame && fight.Step())
        {
        }
    }

    /// <summary>Starts a fight against a jar, which only stands there.</summary>
    private FightSim Start(Hits hits, params PlacedUnit[] squad) => new(
        new FightInput
        {
            Content = _content, Field = new FieldGeometry(8, 5), BlueCastleHp = 5000, RedCastleHp = 5000, Blue = squad,
            Red = [new PlacedUnit(2, Jar, new Coords(3, 2)) { LevelIndex = 12, OwnerId = 1001 }],
        },
        hits);

    /// <summary>Collects the hits of one unit on the jar.</summary>
    private sealed class Hits(int unit) : IFightEvents
    {
        public List<(int Damage, int Frame)> All { get; } = [];

        void IFightEvents.UnitDamaged(in BattleUnitDamageInfo info)
        {
            if (info.Attacker?.UniqId == unit && info.Receiver?.UniqId == 2)
            {
                All.Add((info.OriginalDamage, info.Frame));
            }
        }
    }
}
