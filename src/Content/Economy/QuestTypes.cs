namespace Kesh.Content.Economy;

[DictionaryTemplate(19, "questTypes", "QuestTypes", "Квесты: тип"), Titled]
public sealed partial class QuestTypes : ContentEntity;
