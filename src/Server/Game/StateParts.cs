using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server.Game;

/// <summary>Chooses the parts of a player's state that are sent to the game.</summary>
internal static class StateParts
{
    /// <summary>
    /// Index of the selected deck. It is only sent when the game is loaded, because after that the game chooses the
    /// deck and the server follows.
    /// </summary>
    private const string DeckIndex = "deckIndex";

    /// <summary>
    /// Parts that are always sent together, because the game needs one to understand the other. For example, it can't
    /// tell how money grows without the time at which the growth began.
    /// </summary>
    private static readonly string[][] Together = [["money", "regeneration"], ["cards", "decks"]];

    /// <summary>Returns the whole state except the selected deck, for a game whose own state may be wrong.</summary>
    public static Amf All(Amf state) => Pick(state, [.. state.Content.Keys], []);

    /// <summary>
    /// Returns the parts that have just changed, and those that were sent after the state with the number
    /// <paramref name="heard"/>, because the game may have missed them. If the server doesn't know that state, returns
    /// the same as <see cref="All"/>.
    /// </summary>
    public static Amf Since(double heard, Account account, HashSet<string> changed)
    {
        changed.UnionWith(account.State.Content.Keys.Where(part => account.Told.IsToldSince(part, heard)));
        return Pick(account.State, changed, []);
    }

    public static Amf Pick(Amf state, HashSet<string> changed, HashSet<string> known)
    {
        foreach (var parts in Together)
        {
            Spread(parts, changed);
            Spread(parts, known);
        }

        var picked = Amf.NewArray();
        foreach (var (name, part) in state.Content)
        {
            if (changed.Contains(name) && !known.Contains(name) && name != DeckIndex && !part.IsUndef())
            {
                picked[name] = part;
            }
        }

        return picked;
    }

    private static void Spread(string[] parts, HashSet<string> names)
    {
        if (names.Overlaps(parts))
        {
            names.UnionWith(parts);
        }
    }
}
