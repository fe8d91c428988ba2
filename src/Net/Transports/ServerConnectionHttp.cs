using Kesh.Net.Frames;
using Kesh.Net.Http;
using Kesh.Runtime;

namespace Kesh.Net.Transports;

/// <summary>
/// Exchanges messages over HTTP, for networks that block everything else. One request waits for the server's next
/// message, and is repeated when it ends. Each command is sent in a request of its own, but its reply arrives through
/// the waiting request.
/// </summary>
public sealed class ServerConnectionHttp : ServerConnection2ThreadsBase
{
    private static readonly TimeSpan PauseBetweenPolls = TimeSpan.FromMilliseconds(100);

    private readonly HttpClient _client;
    private readonly Uri _url;
    private readonly TimeSpan _listenTimeout;
    private readonly TimeSpan _sendTimeout;

    /// <summary>Creates a transport that counts as connected without having contacted the server.</summary>
    public ServerConnectionHttp(
        MainThread main,
        Uri url,
        TimeSpan connectionTimeout,
        TimeSpan listenTimeout,
        TimeSpan sendTimeout,
        Action onSuccess)
        : base(main)
    {
        _url = url;
        _listenTimeout = listenTimeout;
        _sendTimeout = sendTimeout;
        _client = Request.CreateClient(connectionTimeout);
        _client.MaxResponseContentBufferSize = CompressionUtility.LongestMessage;
        Log.Info("[http] create new connection");
        OnMainThread(() =>
        {
            Start(Poll);
            onSuccess();
        });
    }

    public override Task WhenConnected => Task.CompletedTask;

    public override void Send(byte[] bytes) => Start(async () =>
    {
        var reply = await Transfer.Post(_client, _url, bytes, _sendTimeout, Closing);
        if (reply.IsOk)
        {
            OnMainThread(() => OnSendSuccess?.Invoke());
        }
        else
        {
            ReportError($"can't send request: {reply.Result}");
        }
    });

    public override void Close()
    {
        Log.Info("[http] close connection");
        base.Close();
        _client.Dispose();
    }

    private async Task Poll()
    {
        while (true)
        {
            var reply = await Transfer.Post(_client, _url, [], _listenTimeout, Closing);
            Log.Info($"[http] polling {reply.Result} {reply.Message} {reply.Status}");
            if (reply.IsOk)
            {
                Handle(reply.Body);
            }
            else if (reply.Result != TransferResult.OperationTimedOut)
            {
                ReportError($"can't send request: {reply.Result} status: {reply.Status}");
            }

            await Task.Delay(PauseBetweenPolls, Closing);
        }
    }

    /// <summary>
    /// Handles the answer to a waiting request: one frame with its header, or nothing if no message came.
    /// </summary>
    private void Handle(byte[] frame)
    {
        if (frame.Length < MessageReader.MIN_HEADER_SIZE)
        {
            return;
        }

        var isPacked = MessageReader.IsPacked(frame);
        if (isPacked && frame.Length < MessageReader.ZIPPED_HEADER_SIZE)
        {
            throw new InvalidDataException("A packed message without its lengths");
        }

        var body = isPacked
            ? CompressionUtility.DecompressDeflate(
                frame.AsMemory(MessageReader.ZIPPED_HEADER_SIZE), BitConverter.ToInt32(frame, 8))
            : frame[MessageReader.MIN_HEADER_SIZE..];
        OnDataReceived?.Invoke(body, body.Length);
    }
}
