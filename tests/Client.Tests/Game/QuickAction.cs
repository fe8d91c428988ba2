using System.Numerics;
using Kesh.Engine.Input;

namespace Kesh.Client.Tests.Game;

/// <summary>Something that a hasty player does, with the pause after it.</summary>
/// <param name="What">Names the places or the key, for people who read a failed test.</param>
/// <param name="From">
/// Returns the place where the player presses, in window pixels. Called when they press, because the series may be
/// repeated when other units are on the field.
/// </param>
/// <param name="To">Returns the place where they let go.</param>
/// <param name="Held">Number of frames between the two.</param>
/// <param name="Pause">Number of frames until the next action.</param>
/// <param name="Key">The key that the player strikes instead of using the pointer; otherwise null.</param>
internal sealed record QuickAction(string What, Func<Vector2> From, Func<Vector2> To, int Held, int Pause, Key? Key = null)
{
    /// <summary>What a second finger does at the same time; otherwise null. It begins after its pause.</summary>
    public QuickAction? Other { get; init; }

    public static QuickAction Click(string what, Vector2 place, int held, int pause) => Click($"{what} {place:0}", () => place, held, pause);

    public static QuickAction Click(string what, Func<Vector2> find, int held, int pause) => new(what, find, find, held, pause);

    public static QuickAction Strike(Key key, int pause) => new($"{key}", static () => default, static () => default, 0, pause, key);

    public override string ToString() =>
        $"{What}{(Key == null ? $", held for {Held} frames" : "")}, then {Pause} frames{(Other == null ? "" : $"\n      with a second finger: {Other}")}";
}
