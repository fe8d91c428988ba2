using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs;

/// <summary>
/// Blows, healing and the like are buffs that are gone in the next frame, and there are many: they and what led to them are
/// used again, so that most frames take no memory.
/// </summary>
internal sealed class BuffPool(FightState fight)
{
    /// <summary>Contexts made with the fight.</summary>
    private const int Ready = 16;

    private readonly Dictionary<BuffDef, Stack<Buff>> _buffs = [];
    private readonly Stack<BuffContext> _contexts = new(Enumerable.Range(0, Ready).Select(_ => new BuffContext()));

    public Buff Rent(BuffDef card, BuffContext? context, BattleUnit? caster)
    {
        var buff = _buffs.TryGetValue(card, out var spare) && spare.TryPop(out var used) ? used : new Buff(fight, card);
        buff.Begin(context, caster);
        return buff;
    }

    /// <summary>The buff has gone. Only what leaves nothing behind comes again.</summary>
    public void Return(Buff buff)
    {
        if (!buff.IsReusable)
        {
            return;
        }

        if (!_buffs.TryGetValue(buff.Card, out var spare))
        {
            _buffs.Add(buff.Card, spare = new(8));
        }

        spare.Push(buff);
    }

    /// <summary>For the caller, who lets go of it too.</summary>
    public BuffContext RentContext()
    {
        var context = _contexts.TryPop(out var used) ? used : new();
        context.Holders = 1;
        return context;
    }

    /// <summary>One holder less; after the last one it tells of something else.</summary>
    public void LetGo(BuffContext? context)
    {
        if (context is not null && --context.Holders == 0)
        {
            context.Clear();
            _contexts.Push(context);
        }
    }
}
