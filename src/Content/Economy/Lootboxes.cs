namespace Kesh.Content.Economy;

[DictionaryTemplate(8, "lootboxes", "Lootboxes", "Сундуки"), Titled]
public sealed partial class Lootboxes : ContentEntity;
