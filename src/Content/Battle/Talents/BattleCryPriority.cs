namespace Kesh.Content.Battle.Talents;

/// <summary>The order in which battle cries are cast.</summary>
[DictionaryTemplate(24, "battleCryPriority", "BattleCryPrioritys", "Боевой клич: приоритеты"), Titled]
public sealed partial class BattleCryPriority : ContentEntity
{
    public int Priority;
}
