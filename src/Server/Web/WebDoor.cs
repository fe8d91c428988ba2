using System.Net;
using System.Net.Sockets;
using Kesh.Runtime;

namespace Kesh.Server.Web;

/// <summary>Takes web requests and hands each to whoever answers its path.</summary>
public sealed class WebDoor : IDisposable
{
    private const int LongestBody = 1024 * 1024;

    private readonly HttpListener _listener;
    private readonly Func<HttpListenerRequest, byte[], Task<WebAnswer>> _answer;
    private readonly TimeSpan _bodyLimit;

    /// <param name="address">Where requests come in.</param>
    /// <param name="answer">Answers each of them.</param>
    /// <param name="port">0 takes one that is free.</param>
    /// <param name="bodyLimit">Within which all of a request must have come, however steadily it does.</param>
    public WebDoor(IPAddress address, Func<HttpListenerRequest, byte[], Task<WebAnswer>> answer, int port = 0, TimeSpan? bodyLimit = null)
    {
        (_answer, _bodyLimit) = (answer, bodyLimit ?? TimeSpan.FromSeconds(30));
        (_listener, Address) = Listen(address, port);
        Accept().Forget("#server# Accepting web requests");
    }

    /// <summary>Such as http://127.0.0.1:5000.</summary>
    public string Address { get; }

    public void Dispose() => _listener.Close();

    /// <summary>The listener can't choose a port itself, so one that is free now is tried until it still is.</summary>
    private static (HttpListener Listener, string Address) Listen(IPAddress address, int port)
    {
        // Windows lets ordinary users listen under this name only.
        var host = OperatingSystem.IsWindows() && IPAddress.IsLoopback(address) ? "localhost" : address.ToString();
        for (var attempt = 0; ; attempt++)
        {
            string found;
            using (var probe = new TcpListener(address, port))
            {
                probe.Start();
                found = $"http://{host}:{((IPEndPoint)probe.LocalEndpoint).Port}";
            }

            var listener = new HttpListener();
            listener.Prefixes.Add(found + "/");
            try
            {
                listener.Start();
                return (listener, found);
            }
            catch (HttpListenerException) when (attempt < 10)
            {
                listener.Close();
            }
        }
    }

    private static async Task<byte[]?> ReadBody(HttpListenerRequest request)
    {
        var body = new MemoryStream();
        var buffer = new byte[16 * 1024];
        for (int read; (read = await request.InputStream.ReadAsync(buffer)) > 0;)
        {
            body.Write(buffer, 0, read);
            if (body.Length > LongestBody)
            {
                return null;
            }
        }

        return body.ToArray();
    }

    private async Task Accept()
    {
        while (_listener.IsListening)
        {
            HttpListenerContext context;
            try
            {
                context = await _listener.GetContextAsync().ConfigureAwait(false);
            }
            catch (Exception error) when (error is HttpListenerException or ObjectDisposedException)
            {
                // Closed, or a request that went away while it came.
                continue;
            }

            Task.Run(() => Serve(context)).Forget("#server# A web request");
        }
    }

    private async Task Serve(HttpListenerContext context)
    {
        try
        {
            var answer = new WebAnswer(413, "text/plain", []);
            if (await ReadBody(context.Request).WaitAsync(_bodyLimit) is { } body)
            {
                answer = await Ask(context.Request, body);
            }

            // Disposed, it would cut the connection, which games use again.
            var response = context.Response;
            response.StatusCode = answer.Status;
            response.ContentType = answer.ContentType;
            response.ContentLength64 = answer.Body.Length;
            await response.OutputStream.WriteAsync(answer.Body);
            response.Close();
        }
        catch (TimeoutException)
        {
            Log.Warning("#server# A web request that doesn't end is dropped");
            context.Response.StatusCode = 408;
            context.Response.Abort();
        }
        catch (Exception error) when (error is HttpListenerException or ObjectDisposedException or IOException)
        {
            // Whoever asked has gone.
        }
    }

    private async Task<WebAnswer> Ask(HttpListenerRequest request, byte[] body)
    {
        try
        {
            return await _answer(request, body);
        }
        catch (Exception error)
        {
            if (_listener.IsListening)
            {
                Log.Error("#server# A web request failed", error);
            }

            return new WebAnswer(500, "text/plain", []);
        }
    }
}
