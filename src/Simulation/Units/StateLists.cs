namespace Kesh.Simulation.Units;

/// <summary>Compares a unit's state with the lists of states that trigger talents or end buffs.</summary>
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
