namespace Kesh.Content.Economy;

/// <summary>A reaction that players can send during a battle.</summary>
[DictionaryTemplate(40, "emoji", "Emojis", "Эмоджи"), Titled, Localized]
public sealed partial class Emoji : ContentEntity, IGridCell
{
    [Localized] public string Description;
    [Asset(AssetKind.Skeleton), Required] public string Path;

    /// <summary>The picture that the opponent sees; empty if it is the same as <see cref="Path"/>.</summary>
    [Asset(AssetKind.Skeleton)] public string PathForEnemy;
    public bool Basic;
    public int Ord;

    int IGridCell.Id => Id;

    /// <summary>Returns the record itself, because records aren't copied.</summary>
    public IGridCell Clone() => this;
}
