using Kesh.Content;

namespace Kesh.Simulation.Modes;

/// <summary>Rules of duels. The table of rounds is that of a league.</summary>
public sealed class DuelRules(Storage storage, FightRulesConf conf) : FightRules(storage, conf)
{
    public override FightMode FightMode => FightMode.Duel;
}
