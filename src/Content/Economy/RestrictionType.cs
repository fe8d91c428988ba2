/*
 * Describes which players qualify for something, as plain data that evaluates nothing itself. A
 * RestrictionType wraps one Restriction, a list of conditions joined by CheckType. Each
 * ConditionStruct picks its condition class by a tag and may invert it. Restrictions lists such
 * groups and requires all of them, so "(A or B) and C" takes two groups.
 */
namespace Kesh.Content.Economy;

public sealed partial class RestrictionType : ContentEntity
{
    [Inline] public Restriction Data;

    /// <summary>Conditions that a player must meet, combined by "and" or "or".</summary>
    public sealed partial class Restriction : ContentEntity
    {
        [Required] public List<ConditionStruct> Conditions;
        /// <summary>
        /// An unset field holds None, which is neither "and" nor "or".
        /// </summary>
        public ConditionCheckTypesE CheckType;

        public enum ConditionCheckTypesE
        {
            None = 0,
            and = 1,
            or = 2,
        }

        public sealed partial class ConditionStruct : ContentEntity
        {
            /// <summary>
            /// The tag tells more than the class does: "league" and "buildNum" both give a
            /// MinMaxRestriction, so the object alone doesn't show what its Min and Max limit.
            /// </summary>
            [Union("ConditionTypes")]
            [Variant<SkipRestriction>("skip")]
            [Variant<FailRestriction>("fail")]
            [Variant<MoneyRestriction>("money")]
            [Variant<MinMaxRestriction>("league")]
            [Variant<CardCondition>("hasCard")]
            [Variant<SkillRestriction>("skill")]
            [Variant<RegisterTime>("registerTime")]
            [Variant<MinMaxRestriction>("buildNum")]
            [Required] public ContentEntity? Condition;
            /// <summary>
            /// Negates only this entry, so a group can mix plain and inverted conditions.
            /// </summary>
            public bool Invert;
        }
    }
}

public sealed partial class SkipRestriction : ContentEntity;

public sealed partial class FailRestriction : ContentEntity;

public sealed partial class MoneyRestriction : ContentEntity
{
    [ByCode(nameof(Economy.MoneyType.Code)), Required] public partial MoneyType? MoneyType { get; }
    public int Min;
    public int Max;
}

/// <summary>A range of league numbers or of build numbers.</summary>
public sealed partial class MinMaxRestriction : ContentEntity
{
    public int Min;
    public int Max;
}

public sealed partial class CardCondition : ContentEntity
{
    [Required] public partial Cards? CardId { get; }
}

public sealed partial class SkillRestriction : ContentEntity
{
    [ByCode(nameof(Economy.Skill.Code)), Required] public partial Skill? Skill { get; }
    public int Min;
    public int Max;
}

/// <summary>A condition on the time at which the player registered.</summary>
public sealed partial class RegisterTime : ContentEntity
{
    /// <summary>
    /// Not Required, unlike the condition in ConditionStruct, so readers have to expect null.
    /// </summary>
    [Union("RegisterTimeMode")]
    [Variant<RegisterTimeModePeriod>("period"), Variant<RegisterTimeModeElapsed>("elapsed")]
    public ContentEntity? Mode;
}

public sealed partial class RegisterTimeModePeriod : ContentEntity
{
    public DateTime StartTs;
    public DateTime EndTs;
}

public sealed partial class RegisterTimeModeElapsed : ContentEntity
{
    public int Diff;
}
