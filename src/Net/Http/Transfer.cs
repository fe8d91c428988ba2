using System.Net;
using System.Net.Http.Headers;
using System.Text;

namespace Kesh.Net.Http;

/// <summary>One finished HTTP exchange. It never fails by exception: what went wrong stands in the result.</summary>
public readonly record struct Transfer(TransferResult Result, int Status, string Message, byte[] Body)
{
    public const string ContentType = "application/x-www-form-urlencoded";

    public bool IsOk => Result == TransferResult.Ok && Status == (int)HttpStatusCode.OK;

    /// <summary>A POST whose body may be empty. The total time-out counts from now, connecting included.</summary>
    public static Task<Transfer> Post(HttpClient client, Uri url, byte[] body, TimeSpan timeout, CancellationToken stop)
    {
        var content = new ByteArrayContent(body);
        content.Headers.ContentType = new MediaTypeHeaderValue(ContentType);
        return Run(client, new HttpRequestMessage(HttpMethod.Post, url) { Content = content }, timeout, stop);
    }

    public static Task<Transfer> PutText(HttpClient client, Uri url, string text, TimeSpan timeout, CancellationToken stop) =>
        Run(client, new HttpRequestMessage(HttpMethod.Put, url) { Content = new StringContent(text, Encoding.UTF8, "text/plain") }, timeout, stop);

    public static Task<Transfer> Get(HttpClient client, Uri url, TimeSpan timeout, CancellationToken stop) =>
        Run(client, new HttpRequestMessage(HttpMethod.Get, url), timeout, stop);

    private static async Task<Transfer> Run(
        HttpClient client, HttpRequestMessage request, TimeSpan timeout, CancellationToken stop)
    {
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(stop);
        limit.CancelAfter(timeout);
        try
        {
            using (request)
            using (var response = await client.SendAsync(request, limit.Token).ConfigureAwait(false))
            {
                var body = await response.Content.ReadAsByteArrayAsync(limit.Token).ConfigureAwait(false);
                return new Transfer(TransferResult.Ok, (int)response.StatusCode, response.ReasonPhrase ?? "", body);
            }
        }
        catch (OperationCanceledException) when (!stop.IsCancellationRequested)
        {
            // The client's own limit for connecting ends here too.
            return new Transfer(TransferResult.OperationTimedOut, 0, "The operation timed out", []);
        }
        catch (HttpRequestException error)
        {
            return new Transfer(ResultOf(error.HttpRequestError), 0, error.Message, []);
        }
    }

    private static TransferResult ResultOf(HttpRequestError error) => error switch
    {
        HttpRequestError.NameResolutionError => TransferResult.CouldNotResolveHost,
        HttpRequestError.ConnectionError => TransferResult.CouldNotConnect,
        HttpRequestError.SecureConnectionError => TransferResult.SslConnectError,
        _ => TransferResult.TransferFailed,
    };
}
