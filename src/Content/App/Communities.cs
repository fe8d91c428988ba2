namespace Kesh.Content.App;

[DictionaryTemplate(38, "communities", "Communities", "Сообщества"), Titled]
public sealed partial class Communities : ContentEntity
{
    [Asset(AssetKind.Picture)] public string IconPath;
    [ByCode(nameof(Phrases.Code))] public partial Phrases? Phrase { get; }

    /// <summary>For the first visit.</summary>
    public partial Bonuses? BonusId { get; }

    /// <summary>Whose players see it.</summary>
    [CodeOf<Languages>(nameof(App.Languages.Language))] public List<string> Languages;
    public string Link;

    /// <summary>Opens the community's own application.</summary>
    public string AppLink;
    public string PackageName;
}
