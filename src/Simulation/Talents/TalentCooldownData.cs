using Kesh.Content.Battle.Talents;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Talents;

/// <summary>When a unit may cast one of its cooldown talents again, and how often.</summary>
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

    /// <summary>Casts left.</summary>
    public int Limit { get; internal set; }

    /// <summary>Seconds until the next cast.</summary>
    public float Timer { get; internal set; }

    /// <summary>One frame goes by. It only does while the unit could cast.</summary>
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
