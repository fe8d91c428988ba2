namespace Kesh.Content.Battle;

/// <summary>A rarity, with the price and the effects of each level of its cards.</summary>
[DictionaryTemplate(15, "cardRarity", "CardRaritys", "Карты: редкость"), Titled, Localized]
public sealed partial class CardRarity : ContentEntity
{
    /// <summary>The code by which cards refer to their rarity.</summary>
    [Raw, Required] public string Rarity;
    public int SortOrder;

    /// <summary>Level index of a new card.</summary>
    [AtLeast(0)] public int StartLevel;

    /// <summary>The steps between levels. The entry at index i leads from level index i to the next.</summary>
    [Required] public List<UpgradeData> Upgrades;
    [Key("InfoWindowTitle"), Localized] public string InfoWindowTitle;

    public enum RarityId
    {
        None = 0,
        Common = 1,
        Rare = 2,
        Legend = 3,
        Epic = 4,
        Undefined = int.MaxValue,
    }

    public RarityId RarityValue { get; private set; } = RarityId.Undefined;

    public static RarityId CreateRarityValue(string? text) => text?.ToLowerInvariant() switch
    {
        "common" => RarityId.Common,
        "rare" => RarityId.Rare,
        "epic" => RarityId.Epic,
        "legend" => RarityId.Legend,
        _ => RarityId.None,
    };

    /// <summary>
    /// Value of one copy of a card, in gems. Prices are checked with it, and it decides what players get for copies
    /// that they don't need.
    /// </summary>
    public int Worth => RarityValue switch
    {
        RarityId.Common => 1,
        RarityId.Rare => 8,
        RarityId.Epic => 80,
        RarityId.Legend => 400,
        _ => 0,
    };

    public string GetColor() => RarityValue switch
    {
        RarityId.Rare => "#0072c9",
        RarityId.Legend => "#e05a12",
        RarityId.Epic => "#b73dcd",
        _ => "#6ead93",
    };

    /// <summary>Returns the step from this level to the next, or null at the highest level.</summary>
    public UpgradeData? GetUpgrade(int levelIndex) =>
        levelIndex >= 0 && levelIndex < Upgrades.Count ? Upgrades[levelIndex] : null;

    public int GetUpgradeGoldCost(int levelIndex) => GetUpgrade(levelIndex)?.Money ?? 0;

    public int GetUpgradeCardCost(int levelIndex) => GetUpgrade(levelIndex)?.CardCost ?? 0;

    public int GetUpgradeCardCastleExp(int levelIndex) => GetUpgrade(levelIndex)?.CastleExp ?? 0;

    public int GetCurrentHp(Cards card, int levelIndex)
    {
        float value = card.Hp;
        for (var i = 0; i < levelIndex && i < Upgrades.Count; i++)
        {
            value = Grow(value, Upgrades[i].ExtraHp);
        }

        return (int)value;
    }

    public int GetCurrentDamage(Cards card, int levelIndex)
    {
        float value = card.Damage;
        for (var i = 0; i < levelIndex && i < Upgrades.Count; i++)
        {
            value = Grow(value, Upgrades[i].ExtraDamage);
        }

        return (int)value;
    }

    /// <summary>
    /// Raises a value by a percentage and rounds it down. The precision matters: with double precision, 100 plus 15 %
    /// would be 114.
    /// </summary>
    private static float Grow(float value, float percent) => MathF.Floor(value * ((percent / 100f) + 1f));

    partial void AfterUpdate() => RarityValue = CreateRarityValue(Rarity);

    public sealed partial class UpgradeData : ContentEntity
    {
        /// <summary>
        /// Number of copies that the upgrade costs. To the game and the server, a price of 0 means that there is no
        /// upgrade.
        /// </summary>
        [AtLeast(1)] public int CardCost;

        /// <summary>Price in gold.</summary>
        [AtLeast(1)] public int Money;

        /// <summary>Growth of the hit points, in percent.</summary>
        [Required, AtLeast(0), AtMost(100)] public float ExtraHp;

        /// <summary>Growth of the damage, in percent.</summary>
        [Required, AtLeast(0), AtMost(100)] public float ExtraDamage;
        [AtLeast(0)] public int CastleExp;
    }
}
