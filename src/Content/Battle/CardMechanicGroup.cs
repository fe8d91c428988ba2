namespace Kesh.Content.Battle;

/// <summary>Cards that conditions can ask for together.</summary>
[DictionaryTemplate(26, "cardMechanicGroup", "CardMechanicGroups", "Карты: Группы механик"), Titled]
public sealed partial class CardMechanicGroup : ContentEntity;
