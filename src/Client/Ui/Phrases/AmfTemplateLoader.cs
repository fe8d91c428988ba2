using Kesh.Core.Amf3;
using Kesh.Core.Files;
using Kesh.Net.Http;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Phrases;

/// <summary>Downloads the records of one template from the content server, for developers' tools.</summary>
public static class AmfTemplateLoader
{
    private const int Attempts = 3;

    private static readonly TimeSpan Timeout = TimeSpan.FromSeconds(40);

    /// <summary>Returns the template's records by id. Blocks until they are downloaded.</summary>
    /// <exception cref="HttpRequestException">
    /// The server can't be reached or reports an error, even in the last attempt. If that attempt timed out, a
    /// <c>TaskCanceledException</c> is thrown instead.
    /// </exception>
    public static Dictionary<int, T> Load<T>(string url, Func<Amf, T> create)
    {
        var records = new Dictionary<int, T>();
        foreach (var (_, data) in Amf.Decode(Download(url)))
        {
            records[data.GetInt("id")] = create(data);
        }

        return records;
    }

    private static byte[] Download(string url)
    {
        using var client = Request.CreateClient();
        client.Timeout = Timeout;
        for (var attempt = 1; ; attempt++)
        {
            try
            {
                using var answer = client.Send(new HttpRequestMessage(HttpMethod.Get, url)).EnsureSuccessStatusCode();
                return FileUtils.ReadFully(answer.Content.ReadAsStream());
            }
            catch (Exception error) when (error is HttpRequestException or TaskCanceledException or InvalidOperationException)
            {
                Log.Error($"Can't load file {url} : {error.Message}");
                if (attempt == Attempts)
                {
                    throw;
                }
            }
        }
    }
}
