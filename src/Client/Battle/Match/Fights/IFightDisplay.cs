using Kesh.Simulation;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Fights;

/// <summary>Shows a battle's fights. Where nobody watches, <see cref="HiddenFight"/> stands in.</summary>
public interface IFightDisplay : IFightEvents
{
    /// <summary>Once a displayed frame: brings everything to where it is now.</summary>
    /// <param name="share">How much of the way from the frame before the last one to the last one has passed.</param>
    void Place(float share);

    /// <summary>The unit stands on the field, but can't be seen until it appears.</summary>
    void Conceal(BattleUnit unit)
    {
    }

    /// <param name="unit">One of the other side.</param>
    /// <param name="atOnce">Without a way to it.</param>
    void Appear(BattleUnit unit, bool atOnce)
    {
    }

    void IFightEvents.Log(FightLogLevel level, string line)
    {
        switch (level)
        {
            case FightLogLevel.Error:
                Runtime.Log.Error(line);
                break;
            case FightLogLevel.Warning:
                Runtime.Log.Warning(line);
                break;
        }
    }
}
