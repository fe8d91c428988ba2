namespace Kesh.Content.Economy;

[DictionaryTemplate(40, "emoji", "Emojis", "Эмоджи"), Titled]
public sealed partial class Emoji : ContentEntity;
