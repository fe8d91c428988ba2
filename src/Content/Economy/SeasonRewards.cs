namespace Kesh.Content.Economy;

[DictionaryTemplate(39, "seasonRewards", "SeasonRewards", "Награда Лидеров")]
public sealed partial class SeasonRewards : ContentEntity;
