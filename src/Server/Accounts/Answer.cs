using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>The answer to a command, kept in case the command is repeated.</summary>
/// <param name="Sq">
/// The name and number that the game gave the command; empty if an earlier run of the game sent it.
/// </param>
/// <param name="Fingerprint">
/// Fingerprint of the command and of the last state that the game knew; null if unknown. Two running games of one
/// player may give the same name and number to different commands. Only this fingerprint tells them apart.
/// </param>
/// <param name="Content">
/// Fingerprint of the command alone, by which the answer is found if the command is repeated under another number; null
/// if the answer can only be found by number.
/// </param>
/// <param name="Reply">
/// The reply without the changed parts of the player's state, because a repeated command gets the current ones.
/// </param>
/// <param name="StateWithin">Whether the state is sent within the reply instead of after it.</param>
internal sealed record Answer(string Sq, string? Fingerprint, string? Content, Amf Reply, bool StateWithin)
{
    public long Number { get; } = NumberOf(Sq);

    /// <summary>Returns the number at the end of <paramref name="sq"/>; 0 if there is none.</summary>
    public static long NumberOf(string sq) => long.TryParse(sq.AsSpan(sq.LastIndexOf(';') + 1), out var number) ? number : 0;
}
