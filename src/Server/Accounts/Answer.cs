using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>The answer to a command, kept in case the command is repeated.</summary>
/// <param name="Id">Id that none of the player's other commands has.</param>
/// <param name="Reply">
/// The reply without the changed parts of the player's state, because a repeated command gets the current ones.
/// </param>
/// <param name="StateWithin">Whether the state is sent within the reply instead of after it.</param>
internal sealed record Answer(string Id, Amf Reply, bool StateWithin);
