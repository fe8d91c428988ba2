namespace Kesh.Content.App;

/// <summary>A text of the game in the language of the loaded content.</summary>
[DictionaryTemplate(14, "phrases", "Phrases", "Фразы"), Titled, Localized]
public sealed partial class Phrases : ContentEntity
{
    public string Code;
}
