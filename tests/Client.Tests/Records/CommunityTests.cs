/*
 * Opens community pages from a small hand-made content, with the test class itself as the
 * IAppLinks that the records call. It pretends that one package is installed and notes the
 * addresses in _opened, so the test sees both the choice of link and the order.
 */
using Kesh.Client.Meta.Features.Community;
using Kesh.Client.Platform;
using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Client.Tests.Records;

public class CommunityTests : IAppLinks
{
    private readonly List<string> _opened = [];

    [Fact]
    public void A_community_opens_in_its_application_or_in_the_browser()
    {
        var content = new Storage();
        content.AddFileBinary("communities", new Amf
        {
            ["a"] = new Amf { ["id"] = 1, ["link"] = "web1", ["appLink"] = "app1", ["packageName"] = "installed" },
            ["b"] = new Amf { ["id"] = 2, ["link"] = "web2", ["appLink"] = "app2", ["packageName"] = "missing" },
        });
        content.AddFileBinary("platforms", new Amf { ["a"] = new Amf { ["id"] = 1, ["kivoCommunity"] = 1, ["facebookCommunity"] = 2 } });

        // RU leads to community 1, whose package is installed, so app1 opens. The other language
        // leads to community 2, whose package is missing, so the browser gets web2. The platform
        // names no Discord community, so the third call opens nothing.
        content.Platforms[1].OpenCommunityPage("RU", this);
        content.Platforms[1].OpenCommunityPage("en", this);
        content.Platforms[1].OpenDiscordPage(this);
        Assert.Equal(["app1", "web2"], _opened);
    }

    bool IAppLinks.HasApp(string packageName) => packageName == "installed";

    bool IAppLinks.TryOpenApp(string packageName, string address)
    {
        if (packageName != "installed")
        {
            return false;
        }

        _opened.Add(address);
        return true;
    }

    bool IAppLinks.OpenBrowser(string address)
    {
        _opened.Add(address);
        return true;
    }
}
