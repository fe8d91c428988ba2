namespace Kesh.Content.Battle;

/// <summary>
/// What a card is good for, such as "Guard" or "Support". Players read it in the card's window; fights use CardType
/// instead.
/// </summary>
[DictionaryTemplate(33, "cardTypes", "CardTypes", "Карты: типы"), Titled, Localized]
public sealed partial class CardTypes : ContentEntity;
