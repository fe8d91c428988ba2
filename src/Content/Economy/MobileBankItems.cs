namespace Kesh.Content.Economy;

[DictionaryTemplate(3, "mobileBankItems", "MobileBankItems", "Банк: Предложения"), Titled]
public sealed partial class MobileBankItems : ContentEntity;
