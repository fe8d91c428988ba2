using Kesh.Content;

namespace Kesh.Simulation.Modes;

/// <summary>One against one, by the table of a league.</summary>
public sealed class DuelRules(Storage storage, FightRulesConf conf) : FightRules(storage, conf)
{
    public override FightMode FightMode => FightMode.Duel;
}
