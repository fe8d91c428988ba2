/*
 * Sends one HTTP request and turns its outcome into a value. Post, PutText and Get differ only in
 * the request they build; Run sends it, reads the whole body and applies the time limit. An answer
 * with any status counts as Ok in Result, so callers must check Status too. Failures give Status 0
 * and an empty body, with ResultOf choosing the code.
 */
using System.Net;
using System.Net.Http.Headers;
using System.Text;

namespace Kesh.Net.Http;

/// <summary>
/// The outcome of an HTTP request. Network errors are reported in <see cref="Result"/> and don't throw.
/// </summary>
public readonly record struct Transfer(TransferResult Result, int Status, string Message, byte[] Body)
{
    public const string ContentType = "application/x-www-form-urlencoded";

    /// <summary>
    /// Stricter than Result alone: an answer with status 404 or 204 has Result Ok, yet IsOk is
    /// false.
    /// </summary>
    public bool IsOk => Result == TransferResult.Ok && Status == (int)HttpStatusCode.OK;

    /// <summary>
    /// Sends a POST, whose body may be empty. The time-out covers the whole exchange, including connecting.
    /// </summary>
    public static Task<Transfer> Post(HttpClient client, Uri url, byte[] body, TimeSpan timeout, CancellationToken stop)
    {
        var content = new ByteArrayContent(body);
        // ByteArrayContent sets no content type of its own, so the header is added here.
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
        // Cancelled by the caller or by the time limit, whichever comes first. The handler below
        // tells them apart by looking at stop: if the caller cancelled, the exception passes
        // through to the caller.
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
            // Either this request's time limit is over, or the client's own limit for connecting.
            return new Transfer(TransferResult.OperationTimedOut, 0, "The operation timed out", []);
        }
        catch (HttpRequestException error)
        {
            return new Transfer(ResultOf(error.HttpRequestError), 0, error.Message, []);
        }
    }

    /// <summary>
    /// Unlisted errors become TransferFailed. For example, a refused connection is a
    /// ConnectionError and gives CouldNotConnect, which is 7.
    /// </summary>
    private static TransferResult ResultOf(HttpRequestError error) => error switch
    {
        HttpRequestError.NameResolutionError => TransferResult.CouldNotResolveHost,
        HttpRequestError.ConnectionError => TransferResult.CouldNotConnect,
        HttpRequestError.SecureConnectionError => TransferResult.SslConnectError,
        _ => TransferResult.TransferFailed,
    };
}
