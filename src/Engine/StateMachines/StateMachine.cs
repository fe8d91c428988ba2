using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using Kesh.Engine.Clips;

namespace Kesh.Engine.StateMachines;

/// <summary>
/// A set of states, each with a clip to play, and the transitions between them. Several animators can share one
/// instance.
/// </summary>
/// <example>
/// <code>
/// { "values": { "isActive": false, "count": 0, "LevelUp": "trigger" },
///   "states": {
///     "Idle":    { "clip": { … }, "next": { "Active": "isActive count>2" } },
///     "Active":  { "clip": { … }, "next": { "Idle": "!isActive" } },
///     "LevelUp": { "clip": { … }, "speed": 2, "next": { "Idle": "end" } } },
///   "always": { "LevelUp": "LevelUp" } }
/// </code>
/// The first state is the initial one. "next" lists the states that can follow a state, and "always" those that can
/// follow any state. A state follows when all its conditions hold; "end" holds when the current clip is over.
/// </example>
public sealed class StateMachine
{
    private readonly Dictionary<string, State> _byName = [];

    private StateMachine(JsonObject json)
    {
        foreach (var (name, value) in json["values"] as JsonObject ?? [])
        {
            Values.Add(name, new ValueSlot(Values.Count, ReadStart(value, out var isTrigger), isTrigger));
        }

        var states = json["states"] as JsonObject ?? throw new FormatException("has no \"states\"");
        foreach (var (name, value) in states)
        {
            var clip = Clip.Read(name, value?["clip"] as JsonObject ?? []);
            var state = new State(name, clip, value?["speed"]?.GetValue<float>() ?? 1f, States.Count);
            States.Add(state);
            _byName.Add(name, state);
        }

        foreach (var state in States)
        {
            state.Next = ReadTransitions(states[state.Name]?["next"] as JsonObject);
        }

        Always = ReadTransitions(json["always"] as JsonObject);
        if (States.Count == 0)
        {
            throw new FormatException("has no \"states\"");
        }
    }

    internal Dictionary<string, ValueSlot> Values { get; } = [];

    internal List<State> States { get; } = [];

    internal Transition[] Always { get; }

    /// <exception cref="FormatException">The text is invalid. The message says why.</exception>
    public static StateMachine Parse(string json) => AuthoredJson.Read(json, static root => new StateMachine(root));

    internal State? Find(string name) => _byName.GetValueOrDefault(name);

    private static float ReadStart(JsonNode? value, out bool isTrigger)
    {
        isTrigger = value?.GetValueKind() == JsonValueKind.String && value.GetValue<string>() == "trigger";
        return value?.GetValueKind() switch
        {
            JsonValueKind.True => 1f,
            JsonValueKind.False => 0f,
            JsonValueKind.Number => value.GetValue<float>(),
            _ when isTrigger => 0f,
            _ => throw new FormatException("a value should be true, false, a number or \"trigger\""),
        };
    }

    private Transition[] ReadTransitions(JsonObject? json) => json == null ? [] : [.. json.Select(transition => new Transition(
        Find(transition.Key) ?? throw new FormatException($"no state is called \"{transition.Key}\""),
        [.. (transition.Value?.GetValue<string>() ?? "").Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(ReadCondition)]))];

    private Condition ReadCondition(string text)
    {
        if (text == "end")
        {
            return new Condition(null, Comparison.AtEnd, 0f);
        }

        var sign = text.IndexOfAny(['>', '<', '=']);
        var (name, comparison, number) = sign > 0
            ? (text[..sign], (Comparison)text[sign], ReadNumber(text[(sign + 1)..]))
            : text[0] == '!' ? (text[1..], Comparison.Equal, 0f) : (text, Comparison.NotZero, 0f);
        return Values.TryGetValue(name, out var slot)
            ? new Condition(slot, comparison, number)
            : throw new FormatException($"\"{text}\": no value is called \"{name}\"");
    }

    private static float ReadNumber(string text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number)
            ? number
            : throw new FormatException($"\"{text}\" is no number");

    internal enum Comparison
    {
        NotZero,
        AtEnd,
        Less = '<',
        Equal = '=',
        Greater = '>',
    }

    internal sealed record ValueSlot(int Index, float Start, bool IsTrigger);

    internal sealed record State(string Name, Clip Clip, float Speed, int Index)
    {
        public Transition[] Next { get; set; } = [];
    }

    internal sealed record Transition(State To, Condition[] Conditions);

    internal sealed record Condition(ValueSlot? Slot, Comparison Comparison, float Number)
    {
        public bool Holds(float[] values, bool isAtEnd) => Comparison switch
        {
            Comparison.AtEnd => isAtEnd,
            Comparison.Less => values[Slot!.Index] < Number,
            Comparison.Equal => values[Slot!.Index] == Number,
            Comparison.Greater => values[Slot!.Index] > Number,
            _ => values[Slot!.Index] != 0f,
        };
    }
}
