/*
 * Keeps a unit's effects of type T in one list, so that code interested in one kind needn't search
 * all buffs.
 */
using System.Runtime.InteropServices;

namespace Kesh.Simulation.Buffs;

/// <summary>The effects of one kind on a unit, in the order in which their buffs were activated.</summary>
internal sealed class EffectContainer<T> : IEffectContainer
    where T : class, IEffect
{
    private readonly List<T> _typedEffects = [];

    /// <summary>
    /// Walks the list's own array without allocating. Unlike the list's enumerator, it doesn't
    /// notice changes, and its length is fixed at the start.
    /// </summary>
    public ReadOnlySpan<T>.Enumerator GetEnumerator() =>
        ((ReadOnlySpan<T>)CollectionsMarshal.AsSpan(_typedEffects)).GetEnumerator();

    public void TryAdd(Buff buff)
    {
        foreach (var effect in buff.Effects)
        {
            // A buff may add several effects here, or none.
            if (effect is T typed)
            {
                _typedEffects.Add(typed);
            }
        }
    }

    public void Remove(Buff buff)
    {
        // Going backwards keeps the remaining indexes valid after RemoveAt, which also preserves
        // the order.
        for (var i = _typedEffects.Count - 1; i >= 0; i--)
        {
            if (ReferenceEquals(_typedEffects[i].Buff, buff))
            {
                _typedEffects.RemoveAt(i);
            }
        }
    }

    public void Clear() => _typedEffects.Clear();
}

internal interface IEffectContainer
{
    void TryAdd(Buff buff);

    void Remove(Buff buff);

    void Clear();
}
