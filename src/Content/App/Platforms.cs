namespace Kesh.Content.App;

/// <summary>Links to the store and to the communities on one platform.</summary>
[DictionaryTemplate(2, "platforms", "Platforms", "Платформы"), Titled]
public sealed partial class Platforms : ContentEntity
{
    public string Code;
    [Key("appStoreURL")] public string AppStoreURL;
    public string PromotedAppUrl;
    public partial Communities? KivoCommunity { get; }
    public partial Communities? FacebookCommunity { get; }
    public partial Communities? DiscordCommunity { get; }

    /// <summary>Returns the community for players who use this language.</summary>
    public Communities? GetCommunity(string language) =>
        language.Equals("ru", StringComparison.OrdinalIgnoreCase) ? KivoCommunity : FacebookCommunity;
}
