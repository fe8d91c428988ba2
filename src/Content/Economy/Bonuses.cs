namespace Kesh.Content.Economy;

/// <summary>A bundle of rewards. The server decides what a bundle gives; screens show its first element.</summary>
[DictionaryTemplate(6, "bonuses", "Bonuses", "Бонусы"), Titled]
public sealed partial class Bonuses : ContentEntity
{
    /// <summary>How the server picks among the elements.</summary>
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
        /// <summary>A weight or a chance, as the bundle's behaviour says.</summary>
        [AtLeast(0)] public int Chance;
        public List<RestrictionType> Restrictions;
        [Required] public Bonus Data;
    }
}
