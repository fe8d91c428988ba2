namespace Kesh.Content.Battle.Talents;

[DictionaryTemplate(22, "talentGroup", "TalentGroups", "Группа талантов"), Titled]
public sealed partial class TalentGroup : ContentEntity;
