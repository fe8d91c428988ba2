namespace Kesh.Content.Battle.Buffs;

/// <summary>Buffs that conditions and effects can ask for together.</summary>
[DictionaryTemplate(23, "buffGroup", "BuffGroups", "Группа баффов"), Titled]
public sealed partial class BuffGroup : ContentEntity;
