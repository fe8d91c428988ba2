namespace Kesh.Content.Economy;

/// <summary>A reaction that players send in a fight.</summary>
[DictionaryTemplate(40, "emoji", "Emojis", "Эмоджи"), Titled, Localized]
public sealed partial class Emoji : ContentEntity, IGridCell
{
    [Localized] public string Description;
    [Asset(AssetKind.Skeleton), Required] public string Path;

    /// <summary>As the opponent sees it, where that differs.</summary>
    [Asset(AssetKind.Skeleton)] public string PathForEnemy;
    public bool Basic;
    public int Ord;

    int IGridCell.Id => Id;

    /// <summary>Records aren't copied.</summary>
    public IGridCell Clone() => this;
}
