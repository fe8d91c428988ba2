namespace Kesh.Simulation.Units;

/// <summary>The lists of states that triggers and deactivations name.</summary>
internal static class StateLists
{
    public static bool Match(List<BattleUnitState> states, BattleUnitStatesE state)
    {
        foreach (var entry in states)
        {
            if (entry.Data.State == BattleUnitStatesE.Any || entry.Data.State == state)
            {
                return true;
            }
        }

        return false;
    }
}
