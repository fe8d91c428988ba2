using Kesh.Content;
using Kesh.Runtime;

namespace Kesh.Server.Commands.Fights;

/// <summary>
/// Compares the results that both players of a duel report. If both report a victory, one of them may be cheating, or
/// their connection broke and each continued against a bot. The server can't tell which, so both get their rewards, and
/// the log names them.
/// </summary>
internal sealed class DuelWitnesses
{
    private readonly Dictionary<long, Statement> _statements = [];

    /// <summary>Called when two players are about to play a duel against each other.</summary>
    public void Begin(long one, long other)
    {
        _statements[one] = new Statement(other, null);
        _statements[other] = new Statement(one, null);
    }

    /// <summary>Handles the result that a player reports. Only their first report for each duel counts.</summary>
    public void Hear(long uid, long opponent, FightResultType result)
    {
        if (!_statements.TryGetValue(uid, out var own) || own.Opponent != opponent || own.Result != null)
        {
            return;
        }

        _statements[uid] = own with { Result = result };
        if (result == FightResultType.Victory && _statements.TryGetValue(opponent, out var other)
            && other == new Statement(uid, FightResultType.Victory))
        {
            Log.Warning($"#server# Players {opponent} and {uid} both say that they have won their duel");
        }
    }

    private readonly record struct Statement(long Opponent, FightResultType? Result);
}
