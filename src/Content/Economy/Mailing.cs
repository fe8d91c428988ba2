namespace Kesh.Content.Economy;

[DictionaryTemplate(28, "mailing", "Mailings", "Почта"), Titled]
public sealed partial class Mailing : ContentEntity;
