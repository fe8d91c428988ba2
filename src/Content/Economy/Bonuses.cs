namespace Kesh.Content.Economy;

/// <summary>A bundle of rewards. The server decides which of them a player gets; windows show the first one.</summary>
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
        /// <summary>The weight or the chance of the element, depending on <see cref="Behaviour"/>.</summary>
        [AtLeast(0)] public int Chance;
        public List<RestrictionType> Restrictions;
        [Required] public Bonus Data;
    }
}
