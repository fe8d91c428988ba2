namespace Kesh.Content.Economy;

[DictionaryTemplate(12, "battlePassSeason", "BattlePassSeasons", "BattlePass: сезоны"), Titled]
public sealed partial class BattlePassSeason : ContentEntity;
