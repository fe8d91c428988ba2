namespace Kesh.Content.Battle;

/// <summary>A line in the card's window that shows one of the card's values, such as its speed.</summary>
public interface ICardStat
{
    string TitleValue { get; }

    string IconPath { get; }

    string FormulaValue { get; }

    string PostfixValue { get; }
}

/// <summary>A line in the card's window that many cards have.</summary>
[DictionaryTemplate(37, "cardStats", "CardStats", "Карты: характеристики")]
public sealed partial class CardStats : ContentEntity, ICardStat
{
    [ByCode(nameof(Phrases.Code))] public new partial Phrases? Title { get; }
    [Asset(AssetKind.Picture), Required] public string Icon;
    [Required] public string Formula;
    [ByCode(nameof(Phrases.Code))] public partial Phrases? Postfix { get; }

    public string TitleValue => Title?.Title ?? "";

    public string IconPath => Icon;

    public string FormulaValue => Formula;

    public string PostfixValue => Postfix?.Title ?? "";
}

/// <summary>A line in the card's window that only this card has, in addition to the common ones.</summary>
public sealed partial class CardStat : ContentEntity
{
    [Inline] public CardStatStruct Data;

    public sealed partial class CardStatStruct : ContentEntity, ICardStat
    {
        [ByCode(nameof(Phrases.Code))] public new partial Phrases? Title { get; }
        [Asset(AssetKind.Picture), Required] public string Icon;
        [Required] public string Formula;
        [ByCode(nameof(Phrases.Code))] public partial Phrases? Postfix { get; }

        public string TitleValue => Title?.Title ?? "";

        public string IconPath => Icon;

        public string FormulaValue => Formula;

        public string PostfixValue => Postfix?.Title ?? "";
    }
}
