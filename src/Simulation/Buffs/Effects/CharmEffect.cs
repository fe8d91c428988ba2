using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs.Effects;

/// <summary>
/// Makes the unit fight for the caster's side, or for its opponents if there is no caster. If several charms take
/// effect, only the end of the latest one restores the unit's original side.
/// </summary>
internal sealed class CharmEffect : EffectBase, ICharmEffect
{
    private readonly Side _start;
    private readonly Side _charmed;
    private bool _isReplaced;

    public CharmEffect(Buff buff)
        : base(buff)
    {
        var earlier = default(CharmEffect);
        foreach (var charm in Target.BuffHolder.Charms)
        {
            earlier = (CharmEffect)charm;
            Target.RemoveBuff(charm.Buff);
        }

        _start = earlier?._start ?? new(Target.Team, Target.LogicDirection, Target.LogicTargetCoords);
        var team = Caster?.Team ?? Invert(_start.Team);
        _charmed = earlier is not null && team == _start.Team
            ? _start
            : new(team, -_start.Direction, _start.TargetCoords.ReflectRow(Fight.Field));
    }

    public override void Activate(int frame)
    {
        base.Activate(frame);
        foreach (var charm in Target.BuffHolder.Charms)
        {
            ((CharmEffect)charm)._isReplaced = true;
        }

        Apply(_charmed, isCharmed: true);
    }

    public override void Deactivate(bool clear)
    {
        if (!_isReplaced)
        {
            Apply(_start, isCharmed: false);
        }

        base.Deactivate(clear);
    }

    private static Team Invert(Team team) => team switch
    {
        Team.Blue => Team.Red,
        Team.Red => Team.Blue,
        // A mob that is charmed without a caster stays a mob.
        _ => team,
    };

    private void Apply(in Side side, bool isCharmed)
    {
        Target.Team = side.Team;
        Target.LogicDirection = side.Direction;
        // Use the unit's current column, because it may have changed since the cell was stored.
        Target.LogicTargetCoords = side.TargetCoords with { Col = Target.LogicCoords.Col };
        Target.IsCharmed = isCharmed;
        Target.SafeView?.ShowSide();
        Target.UpdateWalkAnimation();
        foreach (var unit in Fight.Units)
        {
            unit.Collisions.Remove(Target);
            unit.NewCollisions.Remove(Target);
        }
    }

    private readonly record struct Side(Team Team, LogicPoint Direction, Coords TargetCoords);

    public override void AddTo(ref StateHasher hash)
    {
        base.AddTo(ref hash);
        hash.Add(_isReplaced);
    }
}
