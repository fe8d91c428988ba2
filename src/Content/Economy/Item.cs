namespace Kesh.Content.Economy;

[DictionaryTemplate(44, "items", "Items", "Предметы"), Titled]
public sealed partial class Item : ContentEntity;
