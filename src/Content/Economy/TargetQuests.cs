/*
 * Describes one task as a tag and an object with the details that fit this tag. The Union on Data
 * maps each tag to one of the nested Struct classes, and FightTypesE is shared by those that
 * depend on the kind of battle. Code that handles a task has to look at the tag first and then
 * read Data as the matching class. A new kind of task needs a Variant here, and a new class only
 * if no existing one has the right fields.
 */
namespace Kesh.Content.Economy;

/// <summary>What a player has to do, and how often.</summary>
public sealed partial class TargetQuests : ContentEntity
{
    /// <summary>
    /// Each Variant names its tag twice, with and without underscores, such as "CARD_LEVEL" and
    /// "CARDLEVEL"; the two are equal for single words such as "LOGIN". Keep both in step when
    /// adding one. The class can't replace the tag, because COLLECT_MONEY and SPEND_MONEY both use
    /// StructMoney. Data isn't Required, so it can be null.
    /// </summary>
    [Union("TargetTypes"), Inline, Tag("statisticId")]
    [Variant<StructVideo>("AD_VIDEO", "ADVIDEO")]
    [Variant<StructCardUpgrade>("CARD_UPGRADE", "CARDUPGRADE")]
    [Variant<StructCardLevel>("CARD_LEVEL", "CARDLEVEL")]
    [Variant<StructCardCollect>("COLLECT_CARDS", "COLLECTCARDS")]
    [Variant<StructValue>("LOOT_CARDS", "LOOTCARDS")]
    [Variant<StructFightType>("FIGHT_START", "FIGHTSTART")]
    [Variant<StructFightWin>("FIGHT_WIN", "FIGHTWIN")]
    [Variant<StructCardBuff>("FIGHT_CARD_BUFF", "FIGHTCARDBUFF")]
    [Variant<StructCardPerRound>("FIGHT_USE_CARD_FOR_ROUND", "FIGHTUSECARDFORROUND")]
    [Variant<StructValue>("FIGHT_WIN_ROUNDS", "FIGHTWINROUNDS")]
    [Variant<StructFightType>("FIGHT_CHAIN_WIN", "FIGHTCHAINWIN")]
    [Variant<StructHaveCardInFight>("FIGHT_WIN_WITH_CARD_ID", "FIGHTWINWITHCARDID")]
    [Variant<StructValue>("COLLECT_GOLD", "COLLECTGOLD")]
    [Variant<StructValue>("SPEND_GOLD", "SPENDGOLD")]
    [Variant<StructMoney>("COLLECT_MONEY", "COLLECTMONEY")]
    [Variant<StructMoney>("SPEND_MONEY", "SPENDMONEY")]
    [Variant<StructQuestAll>("QUEST_COMPLETE", "QUESTCOMPLETE")]
    [Variant<StructQuestAll>("QUEST_ALL_COMPLETE", "QUESTALLCOMPLETE")]
    [Variant<StructTakeCard>("TAKE_CARD", "TAKECARD")]
    [Variant<StructLeague>("LEAGUE", "LEAGUE")]
    [Variant<StructValue>("CASTLE_LEVEL", "CASTLELEVEL")]
    [Variant<StructValue>("LOGIN", "LOGIN")]
    [Variant<StructValue>("LOGIN_CHAIN", "LOGINCHAIN")]
    [Variant<StructValue>("LOOTBOX_OPEN", "LOOTBOXOPEN")]
    [Variant<StructValue>("STUNNED_ENEMY", "STUNNEDENEMY")]
    [Variant<StructValue>("SLOWED_ENEMY", "SLOWEDENEMY")]
    [Variant<StructCardLevel>("ENEMY_DAMAGE", "ENEMYDAMAGE")]
    [Variant<StructFightType>("KILL_MELEE_ATTACK", "KILLMELEEATTACK")]
    [Variant<StructFightType>("KILL_RANGED_ATTACK", "KILLRANGEDATTACK")]
    [Variant<StructValue>("KILL_ENEMY_CARD", "KILLENEMYCARD")]
    [Variant<StructValue>("DESTROY_BARRIER", "DESTROYBARRIER")]
    [Variant<StructValue>("LOST_CARDS", "LOSTCARDS")]
    [Variant<StructValue>("FLAWLESS_ROUND", "FLAWLESSROUND")]
    [Variant<StructInteger>("BREAK_LINES", "BREAKLINES")]
    [Variant<StructValue>("HEAL_UNIT_VALUE", "HEALUNITVALUE")]
    [Variant<StructValue>("HEAL_UNIT_CNT", "HEALUNITCNT")]
    [Variant<StructCardLevel>("CASTLE_DESTROYED", "CASTLEDESTROYED")]
    [Variant<StructCardLevel>("CASTLE_DAMAGE", "CASTLEDAMAGE")]
    [Variant<StructSkill>("SKILL", "SKILL")]
    [Variant<StructTutorial>("TUTORIAL", "TUTORIAL")]
    [Variant<StructFightType>("ADVENTURE_START", "ADVENTURESTART")]
    [Variant<StructTreasureMap>("USE_TREASURE_MAP", "USETREASUREMAP")]
    [Variant<StructAdventureCompleteFights>("ADVENTURE_COMPLETE_FIGHTS", "ADVENTURECOMPLETEFIGHTS")]
    [Variant<StructAdventureModifier>("ADVENTURE_MODIFIERS", "ADVENTUREMODIFIERS")]
    public ContentEntity? Data;

    /// <summary>The kind of battle that counts for a task.</summary>
    public enum FightTypesE
    {
        /// <summary>
        /// The value of an unset field. It differs from any, so code that filters battles has to
        /// decide about both.
        /// </summary>
        None = 0,
        any = 1,
        duel = 2,
        coop = 3,
        adventure = 4,
    }
}
