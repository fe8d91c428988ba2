using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>One unit's look for somebody to attack, group by group.</summary>
/// <param name="place">Where it stands.</param>
/// <param name="isUp">Which way it faces.</param>
/// <param name="ahead">The rest of its way.</param>
/// <param name="near">What it can hit from there.</param>
internal ref struct AttackSearch(float place, bool isUp, Stretch ahead, Stretch near)
{
    private readonly Stretch _ahead = ahead;
    private readonly Stretch _near = near;
    private float _distance = float.MaxValue;
    private int _lastOrder = -1;
    private float _lastDistance;

    /// <summary>The nearest one within reach; of several, the first one of the fight's list.</summary>
    public BattleUnit? Target { get; private set; }

    /// <summary>How far away the last one of the list stands who is ahead.</summary>
    public readonly float? LastDistance => _lastOrder < 0 ? null : _lastDistance;

    public void Look(UnitGroup enemies)
    {
        ref readonly var front = ref enemies.Front;
        if (front.Lowest > _ahead.High || front.Highest < _ahead.Low)
        {
            return;
        }

        if (front.IsClear && _ahead.Contains(front.Lowest) && _ahead.Contains(front.Highest))
        {
            // All who face this group meet the same ones.
            var met = isUp ? front.Lowest : front.Highest;
            if (_near.Contains(met))
            {
                Take(isUp ? front.AtLowest! : front.AtHighest!, met);
            }

            TakeLast(front.LastOrder, front.LastPlace);
            return;
        }

        enemies.FindAttackTargets(place, _ahead.Shared(_near), _ahead, out var nearest, out var last);
        if (nearest is not null)
        {
            Take(nearest, nearest.LogicPosition.Y);
        }

        if (last is not null)
        {
            TakeLast(last.Order, last.LogicPosition.Y);
        }
    }

    private void Take(BattleUnit enemy, float y)
    {
        var away = MathF.Abs(place - y);
        if (Target is null || away < _distance || (away.Equals(_distance) && enemy.Order < Target.Order))
        {
            (Target, _distance) = (enemy, away);
        }
    }

    private void TakeLast(int order, float y)
    {
        if (order > _lastOrder)
        {
            (_lastOrder, _lastDistance) = (order, MathF.Abs(place - y));
        }
    }
}
