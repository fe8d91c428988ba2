/*
 * Gives the goal and the filters for the tasks that TargetQuests.Data can hold. The tag on Data
 * decides which class applies, and some tags share a class, so the same field can count different
 * things. Value is a number of at least 1, except in StructLeague, where it refers to a league;
 * StructTutorial and StructAdventureCompleteFights have no Value. ObjectId has no common type
 * either: depending on the class, it is an enum, a number or a reference, so each class needs its
 * own handling.
 */
namespace Kesh.Content.Economy;

/// <content>
/// The details of each kind of task. A field called Value is the goal. Challenges use their own goals instead, except
/// for tasks with <see cref="ChallengeTask.IsTrigger"/>.
/// </content>
public sealed partial class TargetQuests
{
    public sealed partial class StructValue : ContentEntity
    {
        /// <summary>
        /// What is counted comes from the tag alone: a Value of 5 looks the same for COLLECT_GOLD
        /// and SPEND_GOLD.
        /// </summary>
        [AtLeast(1)] public int Value;
    }

    public sealed partial class StructVideo : ContentEntity
    {
        [AtLeast(1)] public int Value;
        public VideoTypesE ObjectId;

        public enum VideoTypesE
        {
            /// <summary>
            /// An unset field holds None, which isn't equal to any, so a check for any alone
            /// doesn't cover it.
            /// </summary>
            None = 0,
            any = 1,
            quest = 2,
        }
    }

    public sealed partial class StructFightType : ContentEntity
    {
        [AtLeast(1)] public int Value;
        public FightTypesE ObjectId;
    }

    public sealed partial class StructFightWin : ContentEntity
    {
        [AtLeast(1)] public int Value;
        public FightTypesE ObjectId;
        /// <summary>
        /// Text, as is LoseRounds, so it has to be converted before it is compared with a number of
        /// rounds.
        /// </summary>
        public string WinRounds;
        public string LoseRounds;
    }

    public sealed partial class StructCardBuff : ContentEntity
    {
        [AtLeast(1)] public int Value;
        public FightTypesE FightType;
    }

    public sealed partial class StructCardPerRound : ContentEntity
    {
        [AtLeast(1)] public int Value;
        public FightTypesE FightType;
        public int Count;
    }

    public sealed partial class StructHaveCardInFight : ContentEntity
    {
        [AtLeast(1)] public int Value;
        public FightTypesE FightType;
        /// <summary>
        /// Neither the card nor the rarity is Required, so one or both can be null.
        /// </summary>
        public partial Cards? CardId { get; }
        [ByCode(nameof(Battle.CardRarity.Rarity))] public partial CardRarity? CardRarity { get; }
        public int Quantity;
    }

    public sealed partial class StructTakeCard : ContentEntity
    {
        [AtLeast(1)] public int Value;
        public FightTypesE FightType;
        public partial Cards? CardId { get; }
    }

    public sealed partial class StructCardLevel : ContentEntity
    {
        /// <summary>
        /// ENEMY_DAMAGE, CASTLE_DAMAGE and CASTLE_DESTROYED use this class too, so don't take Value
        /// for a card level without looking at the tag.
        /// </summary>
        [AtLeast(1)] public int Value;
        [ByCode(nameof(CardRarity.Rarity))] public partial CardRarity? Rarity { get; }
        public partial Cards? CardId { get; }
    }

    public sealed partial class StructCardUpgrade : ContentEntity
    {
        [AtLeast(1)] public int Value;
        [ByCode(nameof(CardRarity.Rarity))] public partial CardRarity? Rarity { get; }
        public string Level;
        public partial Cards? CardId { get; }
    }

    public sealed partial class StructCardCollect : ContentEntity
    {
        [AtLeast(1)] public int Value;
        [ByCode(nameof(CardRarity.Rarity))] public partial CardRarity? ObjectId { get; }
    }

    public sealed partial class StructMoney : ContentEntity
    {
        [AtLeast(1)] public int Value;
        [ByCode(nameof(MoneyType.Code)), Required] public partial MoneyType? ObjectId { get; }
    }

    public sealed partial class StructQuestAll : ContentEntity
    {
        [AtLeast(1)] public int Value;
        public partial QuestTypes? ObjectId { get; }
    }

    /// <summary>The league that the player has to reach.</summary>
    public sealed partial class StructLeague : ContentEntity
    {
        /// <summary>
        /// The league is found by its Ord: a 4 in the content means the league whose Ord is 4, not
        /// a count of 4.
        /// </summary>
        [ByCode(nameof(Leagues.Ord)), Required] public partial Leagues? Value { get; }
    }

    public sealed partial class StructInteger : ContentEntity
    {
        [AtLeast(1)] public int Value;

        /// <summary>Number of columns in which the player must hit the castle in one battle.</summary>
        [AtLeast(1)] public int ObjectId;
    }

    public sealed partial class StructSkill : ContentEntity
    {
        [AtLeast(1)] public int Value;
        [ByCode(nameof(Skill.Code)), Required] public partial Skill? ObjectId { get; }
        public SkillFuncE Func;

        public enum SkillFuncE
        {
            None = 0,
            get = 1,
            max = 2,
        }
    }

    /// <summary>A step of the tutorial, or a whole phase if Step is empty. It only has to be done once.</summary>
    public sealed partial class StructTutorial : ContentEntity
    {
        /// <summary>
        /// Phase 2 with an empty Step stands for the whole of phase 2; with a Step, only that step
        /// is meant.
        /// </summary>
        public int PhaseIndex;
        public string Step;
    }

    public sealed partial class StructTreasureMap : ContentEntity
    {
        [AtLeast(1)] public int Value;
        public partial Item? ObjectId { get; }
    }

    public sealed partial class StructAdventureModifier : ContentEntity
    {
        [AtLeast(1)] public int Value;
        [Required] public partial AdventureModifiers? ObjectId { get; }
        /// <summary>
        /// Unlike Value, it has no lower limit, so expect 0, which is also what an unset field
        /// holds.
        /// </summary>
        public int Rank;
    }

    public sealed partial class StructAdventureCompleteFights : ContentEntity;
}
