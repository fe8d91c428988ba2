namespace Kesh.Content.Battle.Buffs;

/// <summary>A group of buffs that conditions, effects and triggers can refer to.</summary>
[DictionaryTemplate(23, "buffGroup", "BuffGroups", "Группа баффов"), Titled]
public sealed partial class BuffGroup : ContentEntity;
