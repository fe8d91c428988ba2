using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>Lists of units for a moment, so that searches allocate nothing.</summary>
internal sealed class UnitListPool
{
    private readonly Stack<List<BattleUnit>> _free = new();

    public List<BattleUnit> Rent() => _free.TryPop(out var list) ? list : [];

    public void Return(List<BattleUnit> list)
    {
        list.Clear();
        _free.Push(list);
    }
}
