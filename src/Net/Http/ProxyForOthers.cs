using System.Net;

namespace Kesh.Net.Http;

/// <summary>
/// The proxy of the system's settings, but not for requests to this machine. Many settings don't except it, and a proxy
/// can't reach the game's own server.
/// </summary>
internal sealed class ProxyForOthers : IWebProxy
{
    public ICredentials? Credentials
    {
        get => HttpClient.DefaultProxy.Credentials;
        set => throw new NotSupportedException("The system's settings contain them");
    }

    /// <summary>
    /// Returns whether a request needs no proxy. Doesn't read the system's settings for requests to this machine,
    /// because Windows may first search the network for a proxy, which takes seconds.
    /// </summary>
    public bool IsBypassed(Uri host) => ThisMachine.IsAt(host) || HttpClient.DefaultProxy.IsBypassed(host);

    public Uri? GetProxy(Uri destination) => HttpClient.DefaultProxy.GetProxy(destination);
}
