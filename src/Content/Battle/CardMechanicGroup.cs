namespace Kesh.Content.Battle;

/// <summary>A group of cards that conditions can refer to.</summary>
[DictionaryTemplate(26, "cardMechanicGroup", "CardMechanicGroups", "Карты: Группы механик"), Titled]
public sealed partial class CardMechanicGroup : ContentEntity;
