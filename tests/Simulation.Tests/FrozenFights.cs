using System.Runtime.CompilerServices;
using System.Text.Json;
using Kesh.Content;
using Kesh.Content.Tests;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Tests;

/// <summary>
/// Contains fights whose cards never change. So tests keep their results when the values of the real cards change.
/// </summary>
/// <remarks>
/// Each side is a list of card ids, from the front row to the back, with five columns in each row. 0 leaves a cell
/// empty.
/// </remarks>
internal static class FrozenFights
{
    private const int Frames = 700;

    /// <summary>The cards of Blue and Red, by the fight's name. Fights that aren't listed have random cards.</summary>
    public static readonly Dictionary<string, (int[] Blue, int[] Red)> Fights = new()
    {
        ["blows"] = ([1, 4, 16, 7, 15], [16, 1, 4, 7, 12]),
        ["shots"] = ([1, 7, 0, 16, 1, 2, 13, 5, 17, 2], [1, 4, 16, 7, 0, 17, 2, 3, 13, 5]),
        ["charms"] = ([4, 1, 7, 0, 8, 6, 3, 6, 0, 0], [16, 12, 1, 4, 7, 0, 6, 0, 6, 0]),
        ["graves"] = ([8, 0, 8, 12, 19, 0, 8], [9, 9, 19, 12, 8, 9, 9, 19, 0, 8]),
        ["places"] = ([14, 11, 10, 0, 11, 0, 14, 0, 10, 0], [11, 10, 14, 11, 0, 0, 10, 11]),
        ["mobs"] = ([4, 2, 18, 6, 1, 15], [1, 18, 4, 15, 2]),
    };

    public static FightContent Content { get; } = ReadContent(1, out _);

    public static IEnumerable<string> Names => [.. Fights.Keys, "crowd 1", "crowd 2", "crowd 3", "crowd 4"];

    public static string Folder([CallerFilePath] string file = "") => Path.Combine(Path.GetDirectoryName(file)!, "Frozen");

    public static FightInput Get(string name)
    {
        var random = new FightRandom(name[^1]);
        var (blue, red) = Fights.TryGetValue(name, out var squads) ? squads : (Draw(random), Draw(random));
        return new()
        {
            Content = Content,
            Field = new(8, 5),
            Seed = name.Length,
            RoundIndex = 1,
            Blue = Place(blue, 1),
            Red = Place(red, 101),
            Mobs = name == "mobs" ? [new(1, new(5, 1)), new(1, new(2, 3)), new(2, new(4, 0))] : [],
            BlueCastleHp = 600,
            RedCastleHp = 600,
            Players = [new(1001, 50), new(1002, 950)],
            ModifierTalents = name == "blows" ? [Content.Talents[23]] : [],
            Speed = new() { BoostTimer = 5f, BoostFactor = 1.5f, FinalBoostTimer = 3f, FinalBoostFactor = 2f },
        };
    }

    /// <summary>Ids of the cards that <see cref="GetLasting"/> uses for fights with talents.</summary>
    public static int[] TalentCards { get; } = [1, 2, 3, 4, 5, 6, 7, 10, 11, 13, 14, 15, 16, 17];

    /// <summary>Returns a fight in which no unit dies, so that it can be measured for long.</summary>
    /// <param name="units">Number of units on both sides together.</param>
    /// <param name="first">
    /// Index of the first card that is used from the list. In a small fight, it decides which cards take part.
    /// </param>
    public static FightInput GetLasting(int units, bool talents, int first = 0)
    {
        var cards = talents ? TalentCards : [20, 9, 13, 9];
        // The field always has five columns. If there are more units, it gets more rows.
        var rows = int.Max(4, (units + 9) / 10);
        var side = Enumerable.Range(0, units / 2).Select(i => cards[(first + i) % cards.Length]).ToArray();
        return Get("lasting") with
        {
            Content = ReadContent(10_000, out _),
            Field = new(rows * 2, 5),
            Blue = Place(side, 1, rows),
            Red = Place([.. side.Reverse()], 1001, rows),
            BlueCastleHp = int.MaxValue,
            RedCastleHp = int.MaxValue,
        };
    }

    /// <summary>
    /// Runs a fight until it ends or its maximum number of frames is reached. Calls <paramref name="afterFrame"/> after
    /// each frame.
    /// </summary>
    public static FightSim Run(FightInput input, Action<FightSim>? afterFrame = null, params IFightEvents[] watchers)
    {
        var fight = new FightSim(input, watchers);
        while (fight.Frame < Frames && fight.Step())
        {
            afterFrame?.Invoke(fight);
        }

        return fight;
    }

    private static int[] Draw(FightRandom random) =>
        [.. Enumerable.Range(0, 20).Select(_ => random.Next(3) == 0 ? 0 : random.Next(1, 20))];

    private static PlacedUnit[] Place(int[] cards, int firstId, int rows = 4) =>
    [
        .. cards.Select((card, i) => new PlacedUnit(firstId + i, card, new Coords(rows - 1 - (i / 5), i % 5))
        {
            LevelIndex = i % 3, OwnerId = 1000 + (i % 2) + 1, IsTeammateUnit = i % 2 == 1,
        }).Where(unit => unit.CardId != 0),
    ];

    public static FightContent ReadContent(int hitPoints, out Storage storage)
    {
        storage = new Storage();
        using var file = JsonDocument.Parse(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "Frozen", "content.json")));
        foreach (var template in file.RootElement.EnumerateObject())
        {
            storage.AddFileBinary(template.Name, Data.Of(template.Value.GetRawText()));
        }

        foreach (var card in storage.Cards.Values)
        {
            card.Hp *= hitPoints;
        }

        return FightContentReader.Read(
            storage,
            AnimationTable.Parse("""{"u": {"atack": 0.7, "death": 0.4, "wake": 0.6}}"""),
            line => throw new InvalidDataException(line));
    }
}
