using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs;

/// <summary>
/// Reuses buffs and their contexts, so that most frames allocate no memory. Talents damage and heal units through buffs
/// that last for one frame, and there are many of them.
/// </summary>
internal sealed class BuffPool(FightState fight)
{
    /// <summary>Number of contexts that are created in advance.</summary>
    private const int Ready = 16;

    private readonly Dictionary<BuffDef, Stack<Buff>> _buffs = [];
    private readonly Stack<BuffContext> _contexts = new(Enumerable.Range(0, Ready).Select(_ => new BuffContext()));

    public Buff Rent(BuffDef card, BuffContext? context, BattleUnit? caster)
    {
        var buff = _buffs.TryGetValue(card, out var spare) && spare.TryPop(out var used) ? used : new Buff(fight, card);
        buff.Begin(context, caster);
        return buff;
    }

    /// <summary>Takes back a buff that isn't used any more. Keeps it only if it can be reused.</summary>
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

    /// <summary>
    /// Returns a context that counts the caller as its first holder. The caller must pass it to <see cref="LetGo"/>
    /// afterwards.
    /// </summary>
    public BuffContext RentContext()
    {
        var context = _contexts.TryPop(out var used) ? used : new();
        context.Holders = 1;
        return context;
    }

    /// <summary>Removes one holder. A context without holders is reused.</summary>
    public void LetGo(BuffContext? context)
    {
        if (context is not null && --context.Holders == 0)
        {
            context.Clear();
            _contexts.Push(context);
        }
    }
}
