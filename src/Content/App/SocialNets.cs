/*
 * Describes social networks, each with a picture and the languages that it is tied to.
 */
namespace Kesh.Content.App;

[DictionaryTemplate(41, "socialNets", "SocialNets", "Социальные сети"), Titled]
public sealed partial class SocialNets : ContentEntity
{
    public string SocId;
    public string AlterTitle;
    [Asset(AssetKind.Picture)] public string IconPath;
    /// <summary>
    /// Holds values of Languages.Language, such as "en", and not record ids.
    /// </summary>
    [CodeOf<Languages>(nameof(Languages.Language))] public List<string> Language;
}
