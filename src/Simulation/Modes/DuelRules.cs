using Kesh.Content;

namespace Kesh.Simulation.Modes;

/// <summary>Rules of duels. Their table of rounds comes from the record of a league.</summary>
public sealed class DuelRules(Storage storage, FightRulesConf conf) : FightRules(storage, conf)
{
    public override FightMode FightMode => FightMode.Duel;
}
