namespace Kesh.Content.Economy;

[DictionaryTemplate(18, "quests", "Quests", "Квесты"), Titled]
public sealed partial class Quest : ContentEntity;
