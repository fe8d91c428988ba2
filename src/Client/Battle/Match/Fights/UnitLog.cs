using Kesh.Client.Foundation.Debugging;
using Kesh.Runtime;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Fights;

/// <summary>Writes down what units do, while developers want to read it.</summary>
public sealed class UnitLog(Round round, Tweaks tweaks)
{
    public void Write(BattleUnit unit, string message)
    {
        if (tweaks.EnableBattleUnitLogs.Value && unit.UniqId > 0)
        {
            Log.Info($"#{unit.Code}# [RF {round.Frame % 10000:0000}]:{round.Index} {message}");
        }
    }
}
