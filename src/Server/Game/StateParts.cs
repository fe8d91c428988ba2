using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server.Game;

/// <summary>Which parts of a player's state go into a snapshot.</summary>
internal static class StateParts
{
    /// <summary>The game's own choice at any moment. The server only follows it.</summary>
    private const string DeckIndex = "deckIndex";

    /// <summary>The game reads each of them by the others: an amount grows from the time that comes with it.</summary>
    private static readonly string[][] Together = [["money", "regeneration"], ["cards", "decks"]];

    /// <summary>Everything, for a game that may have gone astray.</summary>
    public static Amf All(Amf state) => Pick(state, [.. state.Content.Keys], []);

    /// <summary>What a game has missed that last heard this state, and what has changed just now.</summary>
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
