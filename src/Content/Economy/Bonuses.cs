namespace Kesh.Content.Economy;

/// <summary>
/// A bundle of rewards. The server decides which of them a player gets. Some windows, such as the one of the battle
/// pass, show only the first one.
/// </summary>
[DictionaryTemplate(6, "bonuses", "Bonuses", "Бонусы"), Titled]
public sealed partial class Bonuses : ContentEntity
{
    /// <summary>How the server chooses among the elements.</summary>
    public BehaviourE Behaviour;
    public bool FirstCheckRestrictions;
    public int Limited;
    [Required] public List<Element> Elements;

    public enum BehaviourE
    {
        each = 0,
        weight = 1,
        chance = 2,
        None = int.MaxValue,
    }

    public sealed partial class Element : ContentEntity
    {
        /// <summary>
        /// Depends on <see cref="Behaviour"/>. With "weight", it is the element's weight; with "chance", its
        /// probability in percent. With "each", it isn't used.
        /// </summary>
        [AtLeast(0)] public int Chance;
        public List<RestrictionType> Restrictions;
        [Required] public Bonus Data;
    }
}
