namespace Kesh.Content.App;

[DictionaryTemplate(4, "languages", "Languages", "Языки"), Titled]
public sealed partial class Languages : ContentEntity
{
    /// <summary>The language's code, such as "en".</summary>
    public string Language;
    public string Symbols;
    [Asset(AssetKind.Picture)] public string SocIcon;
    [Key("socURL")] public string SocURL;

    /// <summary>
    /// Whether players can choose the language. Otherwise, the game doesn't contain it, and texts may lack it.
    /// </summary>
    public bool IsReady;
}
