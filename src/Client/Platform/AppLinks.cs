using Kesh.Runtime;

namespace Kesh.Client.Platform;

/// <summary>
/// Opens web pages in the browser. All other addresses are refused, because they come from servers and could start
/// programs on the player's computer.
/// </summary>
/// <param name="open">Opens a page in the system's browser.</param>
/// <param name="server">
/// Returns the server of the latest login. Addresses that start with a slash are pages of this server.
/// </param>
public sealed class AppLinks(Action<Uri> open, Func<Uri?> server) : IAppLinks
{
    public bool HasApp(string packageName) => false;

    public bool TryOpenApp(string packageName, string address) => false;

    public bool OpenBrowser(string address)
    {
        if (address.StartsWith('/') && server() is { } own)
        {
            address = $"{own.GetLeftPart(UriPartial.Authority)}{address}";
        }

        if (Uri.TryCreate(address, UriKind.Absolute, out var page) && (page.Scheme == Uri.UriSchemeHttp || page.Scheme == Uri.UriSchemeHttps))
        {
            open(page);
            return true;
        }

        Log.Warning($"#app# \"{address}\" is no page of the web and isn't opened");
        return false;
    }
}
