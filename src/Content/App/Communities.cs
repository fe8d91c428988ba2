namespace Kesh.Content.App;

[DictionaryTemplate(38, "communities", "Communities", "Сообщества"), Titled]
public sealed partial class Communities : ContentEntity
{
    [Asset(AssetKind.Picture)] public string IconPath;
    [ByCode(nameof(Phrases.Code))] public partial Phrases? Phrase { get; }

    /// <summary>
    /// Reward for a player's first visit to the community. It must contain money, because otherwise the player never
    /// gets it.
    /// </summary>
    public partial Bonuses? BonusId { get; }

    /// <summary>Languages whose players see the community.</summary>
    [CodeOf<Languages>(nameof(App.Languages.Language))] public List<string> Languages;
    public string Link;

    /// <summary>Link that opens the community in its own app.</summary>
    public string AppLink;
    public string PackageName;
}
