namespace Kesh.Client.Ui.Phrases;

/// <summary>Titles of the content server's phrases by their codes.</summary>
public sealed class PhraseContainer
{
    private const string File = "shr/a/ru/phrases.amf";

    private readonly Dictionary<string, string> _cache = [];

    public PhraseContainer() => Refresh();

    /// <summary>The content server's address, ending with a slash. Without one there is nothing to download.</summary>
    public static string ServerUrl { get; set; } = "";

    /// <summary>Blocks until the file is there.</summary>
    public void Refresh()
    {
        var phrases = AmfTemplateLoader.Load(ServerUrl + File, static data => new Content.App.Phrases(null!, data));
        _cache.Clear();
        foreach (var phrase in phrases.Values)
        {
            _cache[phrase.Code] = phrase.Title;
        }
    }

    public string Get(string code, string defaultValue) => _cache.GetValueOrDefault(code, defaultValue);

    public bool Contains(string code) => _cache.ContainsKey(code);
}
