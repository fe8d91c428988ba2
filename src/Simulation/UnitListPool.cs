using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>Lists of units for a moment, so that searches allocate nothing.</summary>
internal sealed class UnitListPool
{
    /// <summary>Casts that wait for their effect keep a list each.</summary>
    private const int Ready = 32;

    private const int Room = 48;

    private readonly Stack<List<BattleUnit>> _free = new(2 * Ready);

    public UnitListPool()
    {
        for (var i = 0; i < Ready; i++)
        {
            _free.Push(new(Room));
        }
    }

    public List<BattleUnit> Rent() => _free.TryPop(out var list) ? list : new(Room);

    public void Return(List<BattleUnit> list)
    {
        list.Clear();
        _free.Push(list);
    }
}
