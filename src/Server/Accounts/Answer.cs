using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>What a command got, kept in case it comes again.</summary>
/// <param name="Sq">The name and number that the game gave the command.</param>
/// <param name="Said">
/// What the command said, and when: two games of one player may give two commands the same number. Null if unknown.
/// </param>
/// <param name="Content">
/// Tells the command by what it says, where it may come again under another number; else null.
/// </param>
/// <param name="Reply">Without the player's state: a repeated command gets the one of then.</param>
/// <param name="StateWithin">The state belongs into the reply, not behind it.</param>
internal sealed record Answer(string Sq, string? Said, string? Content, Amf Reply, bool StateWithin)
{
    public long Number { get; } = NumberOf(Sq);

    /// <summary>0 if there is none.</summary>
    public static long NumberOf(string sq) => long.TryParse(sq.AsSpan(sq.LastIndexOf(';') + 1), out var number) ? number : 0;
}
