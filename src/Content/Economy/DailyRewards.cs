namespace Kesh.Content.Economy;

[DictionaryTemplate(13, "dailyRewards", "DailyRewards", "Ежедневные награды"), Titled]
public sealed partial class DailyRewards : ContentEntity;
