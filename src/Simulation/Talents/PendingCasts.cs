using Kesh.Simulation.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Talents;

/// <summary>Casts that haven't had their effect yet.</summary>
internal sealed class PendingCasts
{
    private readonly List<PendingCast> _casts = new(64);

    public void Add(in PendingCast cast) => _casts.Add(cast);

    /// <summary>Applies the casts that are due, starting with the one that was added most recently.</summary>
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

/// <param name="Frame">Frame in which the cast has its effect.</param>
/// <param name="Caster">The unit that casts the talent; null for talents of an adventure run's modifiers.</param>
/// <param name="Context">The event that triggered the cast, or null.</param>
/// <param name="Targets">A list that only this cast uses.</param>
internal readonly record struct PendingCast(
    int Frame, TalentDef Talent, BattleUnit? Caster, BuffContext? Context, List<BattleUnit> Targets);
