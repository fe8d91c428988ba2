namespace Kesh.Content.Economy;

[DictionaryTemplate(6, "bonuses", "Bonuses", "Бонусы"), Titled]
public sealed partial class Bonuses : ContentEntity;
