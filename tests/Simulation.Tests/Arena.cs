using System.Text.Json.Nodes;
using Kesh.Content;
using Kesh.Content.Tests;
using Kesh.Simulation.Buffs;
using Kesh.Simulation.Bullets;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Tests;

/// <summary>
/// Sets up a fight in a few lines. Tests write cards, talents and buffs as short JSON texts, and the arena adds the
/// missing values. The field has 8 rows and 5 columns.
/// </summary>
internal sealed class Arena : IFightEvents
{
    /// <summary>A melee unit with 100 hit points that reaches the next cell and hits for 10 damage.</summary>
    private const string DefaultCard = """
        {"cardType": "Unit", "hp": 100, "speed": 1.0, "subunitsNumber": 1, "prefab": "unit", "attackType":
        {"choice": "melee", "damage": 10}, "attackDelay": 0.5, "attackCooldown": 1, "attackDistance": 1, "attackLines": 1}
        """;

    private readonly Dictionary<string, JsonObject> _templates = new()
    {
        ["cards"] = [], ["cardTalents"] = [], ["cardBuff"] = [], ["cardBullets"] = [], ["buffGroup"] = [],
        ["battleCryPriority"] = [], ["cardMechanicGroup"] = [], ["specialCells"] = [], ["leagues"] = [],
        ["cardRarity"] = [], ["gameSettings"] = new() { ["unitsVerticalOffset"] = 0.2 },
    };

    private readonly List<PlacedUnit> _blue = [];
    private readonly List<PlacedUnit> _red = [];
    private readonly List<PlacedMob> _mobs = [];
    private FightSim? _fight;

    public List<string> Log { get; } = [];

    public List<BattleUnitDamageInfo> Hits { get; } = [];

    /// <summary>The frames in which bullets hit something or landed.</summary>
    public List<int> BulletHits { get; } = [];

    public List<Buff> Added { get; } = [];

    public List<Buff> Removed { get; } = [];

    /// <summary>The frames in which a unit was left alone (true) or no longer waited for company (false).</summary>
    public List<(int Frame, bool IsAlone)> Alone { get; } = [];

    public Action<BattleUnitDamageInfo>? OnHit { get; set; }

    public FightState State => Fight.State;

    public FightSim Fight => _fight ??= new(Input, this);

    public FightInput Input => Setup(new()
    {
        Content = FightContentReader.Read(ReadStorage(), AnimationTable.Parse(Animations), Log.Add),
        Field = new(8, 5),
        Blue = _blue,
        Red = _red,
        Mobs = _mobs,
        BlueCastleHp = 1000,
        RedCastleHp = 1000,
    });

    public Func<FightInput, FightInput> Setup { get; set; } = input => input;

    public string Animations { get; set; } = """{"unit": {"atack": 0.8, "death": 0.25}}""";

    public Arena Card(int id, string json = "{}") => Record("cards", id, DefaultCard, json);

    public Arena Talent(int id, string json) => Record("cardTalents", id, "{}", json);

    /// <summary>
    /// Adds a buff. <paramref name="effects"/> is a single effect, or a list of several. Without a deactivation rule,
    /// the buff lasts while any of its effects is active.
    /// </summary>
    public Arena Buff(int id, string effects, string deactivation = """{"choice": "never"}""", string conf = "{}")
    {
        var list = effects.TrimStart().StartsWith('[') ? effects : $"[{effects}]";
        var record = Merge($$"""{"effects": {{list}}, "deactivation": {{deactivation}}}""", conf);
        return Record("cardBuff", id, "{}", $$"""{"group": [{{id}}], "conf": {{record.ToJsonString()}} }""")
            .Record("buffGroup", id, "{}", "{}");
    }

    public Arena Bullet(int id, string json) => Record("cardBullets", id, "{}", json);

    public Arena Record(string template, int id, string defaults, string json)
    {
        var record = Merge(defaults, json);
        record["id"] = id;
        record["title"] ??= $"{template} {id}";
        _templates[template][id.ToString()] = record;
        return this;
    }

    /// <summary>
    /// Places a unit for Blue. Rows count from Blue's edge of the field, so row 3 is next to the middle.
    /// </summary>
    public Arena Blue(int card, int row, int col, int level = 0) => Place(_blue, card, row, col, level);

    /// <summary>
    /// Places a unit for Red. Rows count from Red's edge, but columns from Blue's left. So units in the same column
    /// face each other.
    /// </summary>
    public Arena Red(int card, int row, int col, int level = 0) => Place(_red, card, row, 4 - col, level);

    public Arena Mob(int card, int row, int col)
    {
        Record("specialCells", card, "{}", $$"""{"conf": {"card": {{card}} } }""");
        _mobs.Add(new(card, new Coords(row, col)));
        return this;
    }

    /// <summary>Runs all frames before the given one.</summary>
    public Arena RunTo(int frame)
    {
        while (Fight.Frame < frame && Fight.Step())
        {
        }

        return this;
    }

    /// <summary>
    /// Returns a unit by its number. Units are numbered from 1 in the order in which they were placed, on both sides
    /// together.
    /// </summary>
    public BattleUnit Unit(int id) => Fight.Units.Single(unit => unit.UniqId == id && unit.Source == UnitSource.Squad);

    void IFightEvents.UnitDamaged(in BattleUnitDamageInfo info)
    {
        Hits.Add(info);
        OnHit?.Invoke(info);
    }

    void IFightEvents.BulletHit(BattleBullet bullet) => BulletHits.Add(Fight.Frame);

    void IFightEvents.BuffAdded(Buff buff) => Added.Add(buff);

    void IFightEvents.BuffRemoved(Buff buff) => Removed.Add(buff);

    void IFightEvents.UnitLeftAlone(BattleUnit unit, bool isAlone) => Alone.Add((Fight.Frame, isAlone));

    void IFightEvents.Log(FightLogLevel level, string line) => Log.Add(line);

    private static JsonObject Merge(string defaults, string json)
    {
        var result = JsonNode.Parse(defaults)!.AsObject();
        foreach (var (key, value) in JsonNode.Parse(json)!.AsObject())
        {
            result[key] = value?.DeepClone();
        }

        return result;
    }

    private Arena Place(List<PlacedUnit> squad, int card, int row, int col, int level)
    {
        squad.Add(new(_blue.Count + _red.Count + 1, card, new Coords(row, col)) { LevelIndex = level, OwnerId = 1000 });
        return this;
    }

    private Storage ReadStorage()
    {
        var storage = new Storage();
        foreach (var (name, template) in _templates)
        {
            storage.AddFileBinary(name, Data.Of(template.ToJsonString()));
        }

        return storage;
    }
}
