namespace Kesh.Client.Ui.Phrases;

/// <summary>All phrases on the content server, in Russian. Finds the text of a phrase by the phrase's code.</summary>
public sealed class PhraseContainer
{
    private const string File = "shr/a/ru/phrases.amf";

    private Dictionary<string, string> _cache = [];

    public PhraseContainer() => Refresh();

    /// <summary>
    /// Address to which the path of the phrases' file is added. It must end with a slash. If it is empty, nothing can
    /// be downloaded.
    /// </summary>
    public static string ServerUrl { get; set; } = "";

    /// <summary>Downloads the phrases again. Blocks until that is done.</summary>
    public void Refresh()
    {
        var phrases = AmfTemplateLoader.Load(ServerUrl + File, static data => new Content.App.Phrases(null!, data));
        var cache = new Dictionary<string, string>();
        foreach (var phrase in phrases.Values)
        {
            cache[phrase.Code] = phrase.Title;
        }

        // Replace the old phrases all at once, because another thread may be looking one up.
        _cache = cache;
    }

    public string Get(string code, string defaultValue) => _cache.GetValueOrDefault(code, defaultValue);

    public bool Contains(string code) => _cache.ContainsKey(code);
}
