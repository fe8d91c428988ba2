namespace Kesh.Content.Economy;

[DictionaryTemplate(17, "offers", "Offers", "Офферы"), Titled]
public sealed partial class Offers : ContentEntity;
