using Kesh.Client.Foundation.Debugging;
using Kesh.Runtime;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Fights;

/// <summary>Logs what units do, if a developer has switched this on.</summary>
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
