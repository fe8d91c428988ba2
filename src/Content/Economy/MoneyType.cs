namespace Kesh.Content.Economy;

[DictionaryTemplate(1, "moneyTypes", "MoneyTypes", "Типы денег"), Titled]
public sealed partial class MoneyType : ContentEntity
{
    public int Code;
}
