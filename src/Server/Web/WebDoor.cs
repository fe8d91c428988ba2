using System.Net;
using System.Web;
using Kesh.Runtime;
using Kesh.Server.Game;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;

namespace Kesh.Server.Web;

/// <summary>
/// The web server. It reads requests, passes them on to the code that answers them, and sends the answers.
/// </summary>
internal sealed class WebDoor : IHttpApplication<IFeatureCollection>, IDisposable
{
    private const int LongestBody = 1024 * 1024;
    private const int LongestHeader = 32 * 1024;

    /// <summary>
    /// Minimum speed at which a client must send a request's body and read the answer, in bytes per second. Connections
    /// of slower clients are closed.
    /// </summary>
    private const double SlowestRate = 240;

    /// <summary>
    /// Maximum time for receiving a request's headers, and by default also for its body. For this long, a client may be
    /// slower than the minimum speed.
    /// </summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(30);

    private readonly WebConnections _connections;
    private readonly KestrelServer _server;
    private readonly Func<WebRequest, Task<WebAnswer>> _answer;
    private readonly TimeSpan _bodyLimit;
    private readonly IPEndPoint _place;
    private volatile bool _isClosed;

    /// <param name="port">0 for any free port.</param>
    /// <param name="bodyLimit">
    /// Time within which a request's body must arrive, even if it arrives steadily; null for 30 seconds.
    /// </param>
    /// <param name="mostConnections">
    /// Maximum number of connections. When half this number are idle, each new one replaces an idle one. Null means a
    /// quarter of <see cref="OpenHandles.Most"/>.
    /// </param>
    /// <exception cref="PortTakenException"/>
    public WebDoor(
        IPAddress address, Func<WebRequest, Task<WebAnswer>> answer, int port = 0, TimeSpan? bodyLimit = null, int? mostConnections = null)
    {
        (_answer, _bodyLimit) = (answer, bodyLimit ?? Patience);
        var most = mostConnections ?? (OpenHandles.Most / 4);
        _connections = new WebConnections(most, most / 2);
        var options = new KestrelServerOptions
        {
            AddServerHeader = false,
            Limits =
            {
                MaxRequestBodySize = LongestBody, MaxRequestHeadersTotalSize = LongestHeader, RequestHeadersTimeout = Patience,
                MinRequestBodyDataRate = new MinDataRate(SlowestRate, Patience), MinResponseDataRate = new MinDataRate(SlowestRate, Patience),
            },
        };
        ListenOptions? listening = null;
        options.Listen(address, port, listen => (listening, listen.Protocols) = (listen, HttpProtocols.Http1));
        _server = new KestrelServer(Options.Create(options), _connections, NullLoggerFactory.Instance);
        try
        {
            _server.StartAsync(this, default).GetAwaiter().GetResult();
        }
        catch (Exception error)
        {
            _server.Dispose();
            if (error.InnerException is AddressInUseException)
            {
                throw new PortTakenException("TCP", port, error);
            }

            throw;
        }

        _place = listening!.IPEndPoint!;
    }

    /// <summary>Address of the web server, such as http://127.0.0.1:5000.</summary>
    public string Address => $"http://{_place}";

    /// <summary>Stops the web server. Answers that are still being sent are lost.</summary>
    public void Dispose()
    {
        _isClosed = true;
        _server.Dispose();
    }

    /// <summary>
    /// Returns the address by which the client reached the server; null if the "Host" header isn't valid. Over
    /// loopback, the header must name a loopback address. Otherwise a web page could read the server's answers through
    /// a domain that leads to this machine.
    /// </summary>
    /// <param name="host">The request's "Host" header; may be empty.</param>
    /// <param name="local">The address on which the request arrived.</param>
    internal static Uri? ReadAddress(string host, IPEndPoint local) =>
        Uri.TryCreate($"http://{(host.Length == 0 ? local : host)}", UriKind.Absolute, out var address)
            && address is { UserInfo: "", PathAndQuery: "/", Fragment: "" } && (address.IsLoopback || !IPAddress.IsLoopback(local.Address))
            ? new Uri(address.GetLeftPart(UriPartial.Authority))
            : null;

    IFeatureCollection IHttpApplication<IFeatureCollection>.CreateContext(IFeatureCollection contextFeatures) => contextFeatures;

    void IHttpApplication<IFeatureCollection>.DisposeContext(IFeatureCollection context, Exception? exception)
    {
    }

    async Task IHttpApplication<IFeatureCollection>.ProcessRequestAsync(IFeatureCollection context)
    {
        var connection = context.GetRequiredFeature<IHttpConnectionFeature>();
        var host = context.GetRequiredFeature<IHttpRequestFeature>().Headers.Host.ToString();
        if (ReadAddress(host, new IPEndPoint(connection.LocalIpAddress!, connection.LocalPort)) is not { } address)
        {
            await Write(context, new WebAnswer(400, "text/plain", []));
            return;
        }

        if (await ReadBody(context) is not { } body)
        {
            return;
        }

        var guest = context.GetRequiredFeature<WebConnections.Guest>();
        _connections.SetBusy(guest, true);
        try
        {
            await Write(context, await Ask(context, address, body));
        }
        finally
        {
            _connections.SetBusy(guest, false);
        }
    }

    private static async Task Write(IFeatureCollection context, WebAnswer answer)
    {
        var response = context.GetRequiredFeature<IHttpResponseFeature>();
        response.StatusCode = answer.Status;
        response.Headers.ContentType = answer.ContentType;
        response.Headers.ContentLength = answer.Body.Length;
        await context.GetRequiredFeature<IHttpResponseBodyFeature>().Writer.WriteAsync(answer.Body);
    }

    /// <summary>Returns null if the body takes too long. The connection is closed then.</summary>
    private async Task<byte[]?> ReadBody(IFeatureCollection context)
    {
        using var limit = new CancellationTokenSource(_bodyLimit);
        var body = new MemoryStream();
        try
        {
            await context.GetRequiredFeature<IHttpRequestFeature>().Body.CopyToAsync(body, limit.Token);
            return body.ToArray();
        }
        catch (OperationCanceledException) when (limit.IsCancellationRequested)
        {
            Log.Warning("#server# A web request that doesn't end is dropped");
            context.GetRequiredFeature<IHttpRequestLifetimeFeature>().Abort();
            return null;
        }
    }

    private async Task<WebAnswer> Ask(IFeatureCollection context, Uri address, byte[] body)
    {
        try
        {
            var request = context.GetRequiredFeature<IHttpRequestFeature>();
            return await _answer(new WebRequest(
                request.Method, request.Path, HttpUtility.ParseQueryString(request.QueryString), body, address,
                context.GetRequiredFeature<IHttpRequestLifetimeFeature>().RequestAborted));
        }
        catch (Exception error)
        {
            if (!_isClosed)
            {
                Log.Error("#server# A web request failed", error);
            }

            return new WebAnswer(500, "text/plain", []);
        }
    }
}
