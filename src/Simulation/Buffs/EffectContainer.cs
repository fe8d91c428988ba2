namespace Kesh.Simulation.Buffs;

/// <summary>The effects of one kind on a unit, in the order in which their buffs were activated.</summary>
internal struct EffectContainer<T>
    where T : class, IEffect
{
    private T[]? _effects;
    private int _count;

    public readonly ReadOnlySpan<T> Effects => new(_effects, 0, _count);

    public void TryAdd(Buff buff)
    {
        foreach (var effect in buff.Effects)
        {
            if (effect is T typed)
            {
                if (_effects is null || _count == _effects.Length)
                {
                    Array.Resize(ref _effects, int.Max(2, _count * 2));
                }

                _effects[_count++] = typed;
            }
        }
    }

    public void Remove(Buff buff)
    {
        var kept = 0;
        for (var i = 0; i < _count; i++)
        {
            if (!ReferenceEquals(_effects![i].Buff, buff))
            {
                _effects[kept++] = _effects[i];
            }
        }

        if (kept < _count)
        {
            Array.Clear(_effects!, kept, _count - kept);
            _count = kept;
        }
    }

    public void Clear()
    {
        _effects = null;
        _count = 0;
    }
}
