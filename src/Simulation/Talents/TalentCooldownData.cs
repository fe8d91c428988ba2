using Kesh.Content.Battle.Talents;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Talents;

/// <summary>When a unit can cast one of its cooldown talents again, and how many casts it has left.</summary>
public sealed class TalentCooldownData
{
    private readonly ByCooldownTriggerInfo _info;

    internal TalentCooldownData(TalentDef talent)
    {
        Talent = talent;
        _info = (ByCooldownTriggerInfo)talent.TriggerInfo!;
        Limit = _info.ActivationsLimit > 0 ? _info.ActivationsLimit : int.MaxValue;
        Timer = _info.FirstDelay;
    }

    public TalentDef Talent { get; }

    /// <summary>Number of casts left; <see cref="int.MaxValue"/> at first if there is no limit.</summary>
    public int Limit { get; internal set; }

    /// <summary>
    /// Time that the unit must still wait before it can cast the talent, in seconds; 0 or less if the wait is over.
    /// Counts down only while the unit is able to cast.
    /// </summary>
    public float Timer { get; internal set; }

    /// <summary>Counts down by one frame and returns whether the talent can be cast.</summary>
    internal bool Advance()
    {
        if (Timer > 0f)
        {
            Timer -= LogicFrames.Length;
        }

        return Limit >= 1 && Timer <= 0f;
    }

    internal void OnCast()
    {
        if (Limit >= 1)
        {
            Limit--;
        }

        Timer = _info.Delay;
    }
}
