namespace Kesh.Content.App;

[DictionaryTemplate(4, "languages", "Languages", "Языки"), Titled]
public sealed partial class Languages : ContentEntity
{
    /// <summary>The language's code.</summary>
    public string Language;
    public string Symbols;
    [Asset(AssetKind.Picture)] public string SocIcon;
    [Key("socURL")] public string SocURL;

    /// <summary>Players may choose it.</summary>
    public bool IsReady;
}
