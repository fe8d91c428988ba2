namespace Kesh.Content.Battle.Talents;

/// <summary>Decides when a battle cry is cast: the highest priority comes first.</summary>
[DictionaryTemplate(24, "battleCryPriority", "BattleCryPrioritys", "Боевой клич: приоритеты"), Titled]
public sealed partial class BattleCryPriority : ContentEntity
{
    public int Priority;
}
