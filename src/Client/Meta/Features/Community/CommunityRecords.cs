using Kesh.Client.Platform;
using Kesh.Content.App;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.Community;

/// <summary>The pages of the game's communities.</summary>
public static class CommunityRecords
{
    /// <summary>The page for players of this language.</summary>
    public static void OpenCommunityPage(this Platforms platform, string language, IAppLinks links) =>
        platform.GetCommunity(language)?.OpenCommunityPage(links);

    public static void OpenDiscordPage(this Platforms platform, IAppLinks links) => platform.DiscordCommunity?.OpenCommunityPage(links);

    /// <summary>In the community's own application, where the player has it, else in the browser.</summary>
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
