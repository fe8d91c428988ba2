using Kesh.Simulation;

namespace Kesh.Client.Battle.Match.Fights;

/// <summary>Only writes down what a fight has to say.</summary>
public sealed class HiddenFight : IFightDisplay
{
    public void Place(float share)
    {
    }

    public void Log(FightLogLevel level, string line)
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
