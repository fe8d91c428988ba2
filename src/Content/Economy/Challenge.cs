namespace Kesh.Content.Economy;

[DictionaryTemplate(35, "challenge", "Challenges", "Испытания"), Titled]
public sealed partial class Challenge : ContentEntity;
