using Kesh.Client.Platform;
using Kesh.Content.App;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.Community;

/// <summary>Opens the pages of the game's communities.</summary>
public static class CommunityRecords
{
    /// <summary>Opens the page for players who speak the language.</summary>
    public static void OpenCommunityPage(this Platforms platform, string language, IAppLinks links) =>
        platform.GetCommunity(language)?.OpenCommunityPage(links);

    public static void OpenDiscordPage(this Platforms platform, IAppLinks links) => platform.DiscordCommunity?.OpenCommunityPage(links);

    /// <summary>Opens the page in the community's own app if possible, and otherwise in the browser.</summary>
    public static void OpenCommunityPage(this Communities community, IAppLinks links)
    {
        var inApp = community is { PackageName: not "", AppLink: not "" } && links.TryOpenApp(community.PackageName, community.AppLink);
        if (!inApp)
        {
            links.OpenBrowser(community.Link);
        }

        Log.Info($"OpenCommunityPage: {(inApp ? community.AppLink : community.Link)}");
    }
}
