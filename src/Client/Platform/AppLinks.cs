using Kesh.Runtime;

namespace Kesh.Client.Platform;

/// <summary>
/// On a desk everything opens in the browser. Addresses come from servers, and the system's opener also starts programs:
/// only pages of the web are handed to it.
/// </summary>
/// <param name="open">Shows a page in the system's browser.</param>
/// <param name="server">The server of the last login: addresses that begin with a slash are its own pages.</param>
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
