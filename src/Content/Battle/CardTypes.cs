namespace Kesh.Content.Battle;

/// <summary>A card's second type, which players can read.</summary>
[DictionaryTemplate(33, "cardTypes", "CardTypes", "Карты: типы"), Titled, Localized]
public sealed partial class CardTypes : ContentEntity;
