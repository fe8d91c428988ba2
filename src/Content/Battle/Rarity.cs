namespace Kesh.Content.Battle;

/// <summary>The rarities of chests. Unlike cards, chests can't be epic.</summary>
public enum Rarity
{
    None = 0,
    Common = 1,
    Rare = 2,
    Legend = 3,
}

public static class RarityConstructor
{
    public static Rarity Create(string text) => text switch
    {
        "Common" => Rarity.Common,
        "Rare" => Rarity.Rare,
        "Legend" => Rarity.Legend,
        _ => Rarity.None,
    };
}
