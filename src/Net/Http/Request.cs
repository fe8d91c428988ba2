using System.Globalization;
using System.Text;
using System.Text.Json.Nodes;
using Kesh.Runtime;

namespace Kesh.Net.Http;

/// <summary>
/// Sends requests to the server's JSON interface, uploads texts and downloads files. A caller that awaits a request on
/// the main thread continues on that thread. A request that fails throws <see cref="HttpRequestFailed"/>.
/// </summary>
public sealed class Request(HttpClient client)
{
    public static readonly TimeSpan CustomRequestTimeout = TimeSpan.FromSeconds(10);
    public static readonly TimeSpan DownloadTimeout = TimeSpan.FromSeconds(5);

    /// <summary>
    /// Maximum time for which an unused connection is kept. It is shorter than the servers' own limit, because a POST
    /// would be lost if a server closed the connection at the same moment.
    /// </summary>
    public static readonly TimeSpan LongestIdle = TimeSpan.FromSeconds(10);

    private int _underWay;

    /// <summary>Minimum time-out of requests. Shorter time-outs are extended to it.</summary>
    public TimeSpan LeastPatience { get; init; }

    /// <summary>Whether a request is still waiting for its answer.</summary>
    public bool IsUnderWay => Volatile.Read(ref _underWay) > 0;

    /// <summary>
    /// Creates a client that uses the system's proxy, but not to reach this machine. It has no time-out of its own.
    /// </summary>
    /// <param name="connectTimeout">Maximum time for connecting; null for no limit.</param>
    public static HttpClient CreateClient(TimeSpan? connectTimeout = null) => new(new SocketsHttpHandler
    {
        Proxy = new ProxyForOthers(),
        ConnectTimeout = connectTimeout ?? Timeout.InfiniteTimeSpan,
        PooledConnectionIdleTimeout = LongestIdle,
    })
    {
        Timeout = Timeout.InfiniteTimeSpan,
    };

    /// <summary>
    /// Calls an action of the JSON interface. The data are sent as JSON in the body if <paramref name="post"/> is set;
    /// otherwise as parameters in the URL, with texts in double quotes.
    /// </summary>
    public Task<string> MakeCustomRequest(string action, string serverUrl, JsonObject? data, bool json, bool post)
    {
        var format = json ? "format=json&" : "";
        var address = new StringBuilder($"{serverUrl}/api/client.php?{format}action={action}");
        if (data != null && !post)
        {
            foreach (var (name, value) in data)
            {
                address.Append($"&data[{Uri.EscapeDataString(name)}]={Uri.EscapeDataString(TextOf(value))}");
            }
        }

        var body = data != null && post ? data.ToJsonString() : "";
        return SendRequest(address.ToString(), body, CustomRequestTimeout);
    }

    /// <summary>Sends a POST and returns the answer's text. Any status except 200 is a failure.</summary>
    public async Task<string> SendRequest(string url, string body, TimeSpan timeout, CancellationToken stop = default)
    {
        if (!Uri.TryCreate(url, UriKind.Absolute, out var address))
        {
            throw new HttpRequestFailed($"Invalid address: {Logger.WithoutQuery(url)}");
        }

        var answer = await Count(Transfer.Post(client, address, Encoding.UTF8.GetBytes(body), Limit(timeout), stop));
        return answer.IsOk
            ? Encoding.UTF8.GetString(answer.Body)
            : throw new HttpRequestFailed(
                $"[curl easy] error code: {answer.Result} status: {answer.Status} " +
                $"message: {answer.Message} url: {Logger.WithoutQuery(url)}");
    }

    /// <summary>
    /// Uploads a text with PUT and returns the server's answer. Any status except 200 to 299 is a failure.
    /// </summary>
    public async Task<string> UploadText(string url, string text, CancellationToken stop = default)
    {
        var answer = await Count(Transfer.PutText(client, new Uri(url), text, Limit(CustomRequestTimeout), stop));
        return answer is { Result: TransferResult.Ok, Status: >= 200 and <= 299 }
            ? Encoding.UTF8.GetString(answer.Body)
            : throw new HttpRequestFailed(
                $"Upload {Logger.WithoutQuery(url)} error reason: {answer.Result} status: {answer.Status} {answer.Message}");
    }

    public async Task<byte[]> DownloadFile(string url, CancellationToken stop = default)
    {
        var answer = await Count(Transfer.Get(client, new Uri(url), Limit(DownloadTimeout), stop));
        return answer.IsOk
            ? answer.Body
            : throw new HttpRequestFailed($"Download file {Logger.WithoutQuery(url)} error reason: {answer.Result} status: {answer.Status}");
    }

    /// <summary>
    /// Downloads into a file, which appears only when it is complete. Reports the number of bytes received so far.
    /// </summary>
    public async Task DownloadFile(string url, string path, IProgress<long>? progress, CancellationToken stop = default)
    {
        Interlocked.Increment(ref _underWay);
        try
        {
            using var answer = await client.GetAsync(url, HttpCompletionOption.ResponseHeadersRead, stop);
            answer.EnsureSuccessStatusCode();
            await using var from = await answer.Content.ReadAsStreamAsync(stop);
            await using (var to = File.Create(path + ".part"))
            {
                var buffer = new byte[81920];
                for (int read; (read = await from.ReadAsync(buffer, stop)) > 0;)
                {
                    await to.WriteAsync(buffer.AsMemory(0, read), stop);
                    progress?.Report(to.Length);
                }
            }

            PatientFile.Move(path + ".part", path);
        }
        catch (Exception error) when (error is HttpRequestException or IOException)
        {
            var line = $"Can't load file : {Logger.WithoutQuery(url)} error : {error.Message}";
            Log.Error(line);
            throw new HttpRequestFailed(line);
        }
        finally
        {
            Interlocked.Decrement(ref _underWay);
        }
    }

    private TimeSpan Limit(TimeSpan usual) => usual > LeastPatience ? usual : LeastPatience;

    private async Task<Transfer> Count(Task<Transfer> exchange)
    {
        Interlocked.Increment(ref _underWay);
        try
        {
            return await exchange;
        }
        finally
        {
            Interlocked.Decrement(ref _underWay);
        }
    }

    private static string TextOf(JsonNode? value) => value switch
    {
        null => "",
        JsonValue text when text.TryGetValue<string>(out var plain) => $"\"{plain}\"",
        _ => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "",
    };
}
