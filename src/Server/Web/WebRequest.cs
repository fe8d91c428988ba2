using System.Collections.Specialized;

namespace Kesh.Server.Web;

/// <summary>A web request that has arrived in full.</summary>
/// <param name="Method">HTTP method, such as GET.</param>
/// <param name="Path">Unescaped, except for %2F.</param>
/// <param name="Query">Unescaped.</param>
/// <param name="Body">Empty if the request has none.</param>
/// <param name="Address">The address by which the sender reached this server, such as http://127.0.0.1:5000/.</param>
/// <param name="Gone">Cancelled when the connection ends before the answer.</param>
internal sealed record WebRequest(
    string Method, string Path, NameValueCollection Query, byte[] Body, Uri Address, CancellationToken Gone);
