namespace Kesh.Content.App;

/// <summary>The pages of the store and of the communities on one platform.</summary>
[DictionaryTemplate(2, "platforms", "Platforms", "Платформы"), Titled]
public sealed partial class Platforms : ContentEntity
{
    public string Code;
    [Key("appStoreURL")] public string AppStoreURL;
    public string PromotedAppUrl;
    public partial Communities? KivoCommunity { get; }
    public partial Communities? FacebookCommunity { get; }
    public partial Communities? DiscordCommunity { get; }

    /// <summary>The community for players of this language.</summary>
    public Communities? GetCommunity(string language) =>
        language.Equals("ru", StringComparison.OrdinalIgnoreCase) ? KivoCommunity : FacebookCommunity;
}
