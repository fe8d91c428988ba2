using Kesh.Simulation.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Talents;

namespace Kesh.Simulation.Units;

/// <summary>Talents and buffs. The talent manager casts the talents.</summary>
public sealed partial class BattleUnit
{
    private readonly List<TalentDef> _talents = [];
    private TalentCooldownData[] _cooldowns = [];
    private uint _triggers;

    /// <summary>The card's talents, followed by those that effects have added.</summary>
    internal IReadOnlyList<TalentDef> Talents => _talents;

    public IReadOnlyList<TalentCooldownData> TalentCooldowns => _cooldowns;

    /// <summary>
    /// The talent that is being cast, or null. It blocks all others, except those that the same event triggers. A
    /// battle cry stays here until the unit leaves the state <see cref="BattleUnitStatesE.BattleCry"/>.
    /// </summary>
    public TalentDef? ActiveTalent { get; internal set; }

    /// <summary>
    /// Last frame of the current cast. It starts below 0, because units can cast talents before the first frame.
    /// </summary>
    internal int LastTalentFrame { get; set; } = -1;

    /// <summary>Battle cries that are still to be cast.</summary>
    internal Queue<BattleCryItem> BattleCryQueue { get; } = new();

    /// <summary>
    /// Whether the unit's card has a talent that fires on contact. Talents that effects have added don't count.
    /// </summary>
    internal bool NeedCalcCollision { get; private set; }

    /// <summary>Distance within which units are in contact, in rows.</summary>
    internal float CollisionRadius { get; private set; }

    /// <summary>
    /// Units whose contact with this one is already known. Dead units can still be among them. The list stays empty if
    /// <see cref="NeedCalcCollision"/> is false.
    /// </summary>
    internal List<BattleUnit> Collisions { get; } = new(8);

    /// <summary>
    /// Units whose contact with this one was new at the latest check. The list stays empty if
    /// <see cref="NeedCalcCollision"/> is false.
    /// </summary>
    internal List<BattleUnit> NewCollisions { get; } = new(8);

    internal bool HasTalent(TriggersE trigger) => (_triggers & (1u << (int)trigger)) != 0;

    internal bool CanUseTalent(int frame) =>
        _triggers != 0
        && LastTalentFrame < frame
        && ActiveTalent is null
        && IsChannelAllow(BattleUnitChannelsE.TalentOwner);

    internal TalentCooldownData? FindCooldown(TalentDef talent)
    {
        foreach (var cooldown in _cooldowns)
        {
            if (ReferenceEquals(cooldown.Talent, talent))
            {
                return cooldown;
            }
        }

        return null;
    }

    internal void AddTalent(TalentDef talent)
    {
        _talents.Add(talent);
        _triggers |= 1u << (int)talent.Trigger;
    }

    internal void RemoveTalent(TalentDef talent)
    {
        _talents.Remove(talent);
        _triggers = 0;
        foreach (var left in _talents)
        {
            _triggers |= 1u << (int)left.Trigger;
        }
    }

    /// <summary>Gives the unit a buff. Returns false if one of the unit's other buffs refuses it.</summary>
    internal bool AddBuff(Buff buff)
    {
        foreach (var checker in BuffHolder.GroupCheckers)
        {
            if (checker.IgnoreBuff(buff))
            {
                return false;
            }
        }

        buff.Apply(this);
        BuffHolder.Add(buff);
        return true;
    }

    internal void RemoveBuff(Buff buff) => BuffHolder.Remove(buff);

    internal void ApplyBuffsChanges(int frame)
    {
        BuffHolder.ApplyChanges(frame);
        CalcParamValues();
    }

    private void InitTalent(TalentDef talent)
    {
        if (talent.Trigger == TriggersE.ByCooldown)
        {
            _cooldowns = [.. _cooldowns, new(talent)];
        }
        else if (talent.Trigger == TriggersE.OnCollision)
        {
            NeedCalcCollision = true;
            CollisionRadius = MathF.Max(CollisionRadius, talent.CollisionRadius);
        }
    }
}
