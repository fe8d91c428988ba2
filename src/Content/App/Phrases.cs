namespace Kesh.Content.App;

/// <summary>A text of the game in the content's language. The store finds it by its code.</summary>
[DictionaryTemplate(14, "phrases", "Phrases", "Фразы"), Titled, Localized]
public sealed partial class Phrases : ContentEntity
{
    public string Code;
}
