using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Buffs.Effects;

// Effects that apply further buffs.

/// <summary>Applies buffs once, after a delay.</summary>
internal sealed class ApplyBuffsAfterTimeEffect(ApplyBuffsAfterTimeEffectInfo info, Buff buff) : EffectBase(buff)
{
    private int _lastFrame;

    public override void Activate(int frame)
    {
        base.Activate(frame);
        _lastFrame = Rounding.Add(frame, LogicFrames.FromSeconds(info.Delay));
    }

    public override void Tick(int frame)
    {
        if (Active && frame >= _lastFrame)
        {
            Fight.Talents.ApplyBuffs(info.Buffs, Buff.Context, Caster, Target);
            Active = false;
        }
    }

    public override void AddTo(ref StateHasher hash)
    {
        base.AddTo(ref hash);
        hash.Add(_lastFrame);
    }
}

internal sealed class ApplyBuffsOnDeactivateEffect(ApplyBuffsOnDeactivateEffectInfo info, Buff buff) : EffectBase(buff)
{
    public override void Deactivate(bool clear)
    {
        if (!clear)
        {
            Fight.Talents.ApplyBuffs(info.Buffs, Buff.Context, Caster, Target);
        }

        base.Deactivate(clear);
    }
}

/// <summary>
/// Applies different buffs depending on how much of its hit points the unit has left. Each entry of the record has a
/// minimum share, from 0 to 1. The first entry whose minimum is below the unit's share is used.
/// </summary>
internal sealed class ApplyBuffsOnHealthEffect(ApplyBuffsOnHealthEffectInfo info, Buff buff) : EffectBase(buff)
{
    private readonly List<Buff> _buffs = [];
    private int _lastApplyIndex = -1;

    public override void Tick(int frame)
    {
        if (frame % FightState.SlowTickFrames != 0)
        {
            return;
        }

        var health = Target.FullHp > 0 ? Target.Hp / (float)Target.FullHp : 0f;
        var index = FindItem(health);
        if (index < 0 || index == _lastApplyIndex)
        {
            return;
        }

        RemoveBuffs();
        _lastApplyIndex = index;
        Fight.Talents.ApplyBuffs(info.Items[index].Buffs, Buff.Context, Caster, Target, _buffs);
    }

    public override void Deactivate(bool clear)
    {
        RemoveBuffs();
        base.Deactivate(clear);
    }

    private int FindItem(float health)
    {
        for (var i = 0; i < info.Items.Count; i++)
        {
            if (info.Items[i].MinHpPercent < health)
            {
                return i;
            }
        }

        return -1;
    }

    private void RemoveBuffs()
    {
        foreach (var applied in _buffs)
        {
            Target.RemoveBuff(applied);
        }

        _buffs.Clear();
    }

    public override void AddTo(ref StateHasher hash)
    {
        base.AddTo(ref hash);
        hash.Add(_lastApplyIndex);
    }
}
