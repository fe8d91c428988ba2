using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>Lists of units for temporary use, so that searches allocate no memory.</summary>
internal sealed class UnitListPool
{
    /// <summary>Number of lists created in advance. Each cast that waits for its effect keeps one.</summary>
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
