namespace Kesh.Content.Economy;

/// <summary>A currency, and whether a player's amount of it grows by itself or is limited.</summary>
[DictionaryTemplate(1, "moneyTypes", "MoneyTypes", "Типы денег"), Titled, Localized]
public sealed partial class MoneyType : ContentEntity, IComparable<MoneyType>
{
    /// <summary>A value of <see cref="MoneyId"/>.</summary>
    [AtLeast(1)] public int Code;
    [Asset(AssetKind.Picture), Required] public string Image;
    [Asset(AssetKind.Picture), Required] public string IconPile;
    [Asset(AssetKind.Picture), Required] public string BubbleIcon;
    [Localized] public string Description;

    [Union("Behaviours")]
    [Variant<Statical>("static"), Variant<Regenerative>("regenerating"), Variant<DailyLimitStruct>("dailyLimit")]
    public ContentEntity? Behaviour;

    /// <summary>The symbol that represents the currency in texts.</summary>
    [Asset(AssetKind.Glyph), Required] public string SpriteId;

    public string GetGlyphId() => $"<sprite name={SpriteId}>";

    public int CompareTo(MoneyType? other) => other is null ? 1 : Id.CompareTo(other.Id);

    public bool IsGold() => Code == (int)MoneyId.Gold;

    public sealed partial class Statical : ContentEntity
    {
        [ByCode(nameof(Skill.Code))] public partial Skill? CapSkill { get; }
    }

    /// <summary>
    /// A currency whose amount grows over time, until it reaches the value of the player's counter
    /// <see cref="CapSkill"/>.
    /// </summary>
    public sealed partial class Regenerative : ContentEntity
    {
        [ByCode(nameof(Skill.Code)), Required] public partial Skill? CapSkill { get; }
        [AtLeast(1)] public int SecondsToRegen;
        [AtLeast(1)] public int ValueRegen;
    }

    public sealed partial class DailyLimitStruct : ContentEntity
    {
        [ByCode(nameof(Skill.Code))] public partial Skill? CapSkill { get; }

        /// <summary>
        /// The counter that limits how much a player can earn in one day. Some rewards ignore the limit, such as those
        /// in letters.
        /// </summary>
        [ByCode(nameof(Skill.Code)), Required] public partial Skill? LimitSkill { get; }
    }
}
