using Kesh.Simulation.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Talents;

/// <summary>Casts whose effect is still to come.</summary>
internal sealed class PendingCasts
{
    private readonly List<PendingCast> _casts = new(64);

    public void Add(in PendingCast cast) => _casts.Add(cast);

    /// <summary>Applies what is due, the last one scheduled first. What joins meanwhile waits for the next frame.</summary>
    public void Run(int frame, TalentManager talents)
    {
        for (var i = _casts.Count - 1; i >= 0; i--)
        {
            var cast = _casts[i];
            if (cast.Frame <= frame)
            {
                _casts.RemoveAt(i);
                talents.ApplyLate(cast);
            }
        }
    }

    public void AddTo(ref StateHasher hash)
    {
        hash.Add(_casts.Count);
        foreach (var cast in _casts)
        {
            hash.Add(cast.Frame);
            hash.Add(cast.Talent.Id);
            hash.Add(cast.Caster?.UniqId ?? 0);
        }
    }
}

/// <param name="Frame">When it has its effect.</param>
/// <param name="Talent">What is cast.</param>
/// <param name="Caster">Who casts; none for the talents of modifiers.</param>
/// <param name="Context">What set it off.</param>
/// <param name="Targets">Its own list: the next cast chooses anew.</param>
internal readonly record struct PendingCast(
    int Frame, TalentDef Talent, BattleUnit? Caster, BuffContext? Context, List<BattleUnit> Targets);
