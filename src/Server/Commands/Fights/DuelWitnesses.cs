using Kesh.Content;
using Kesh.Runtime;

namespace Kesh.Server.Commands.Fights;

/// <summary>
/// Compares what both players say of their duel's end. If both have won it, one of them may lie, or the line between them broke
/// and each went on against a bot: that can't be told apart here. So both are paid, and the log names them.
/// </summary>
internal sealed class DuelWitnesses
{
    private readonly Dictionary<long, Statement> _statements = [];

    /// <summary>These two are about to fight each other.</summary>
    public void Begin(long one, long other)
    {
        _statements[one] = new Statement(other, null);
        _statements[other] = new Statement(one, null);
    }

    /// <summary>Each duel's result is heard once from each of them.</summary>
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
