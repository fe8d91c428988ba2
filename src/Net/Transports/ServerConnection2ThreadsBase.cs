using Kesh.Runtime;

namespace Kesh.Net.Transports;

/// <summary>
/// Exchanges messages with the game server through background workers, which send and receive at the same time. The
/// owner sets the callbacks right after construction, and <see cref="Close"/> removes them.
/// </summary>
public abstract class ServerConnection2ThreadsBase(MainThread main) : IDisposable
{
    private readonly CancellationTokenSource _closing = new();

    /// <summary>
    /// Called by a worker with a decompressed message body and its length. The worker may reuse the array afterwards.
    /// </summary>
    public Action<byte[], int>? OnDataReceived { get; set; }

    /// <summary>
    /// Called on the main thread when the transport has failed after it was ready to send. Over TCP, a lost connection
    /// is noticed only when the game sends a message.
    /// </summary>
    public Action<string>? OnSendError { get; set; }

    public Action? OnSendSuccess { get; set; }

    protected CancellationToken Closing => _closing.Token;

    /// <summary>
    /// A task that ends when the transport can send. Over TCP, it fails if there is no connection. Over HTTP, it has
    /// ended from the start, even if the server can't be reached.
    /// </summary>
    public abstract Task WhenConnected { get; }

    /// <summary>Sends one whole message. Returns at once.</summary>
    public abstract void Send(byte[] bytes);

    public virtual void Close()
    {
        OnDataReceived = null;
        OnSendError = null;
        OnSendSuccess = null;
        _closing.Cancel();
    }

    public void Dispose()
    {
        Close();
        GC.SuppressFinalize(this);
    }

    /// <summary>Runs a worker. If it throws before the transport is closed, the transport has failed.</summary>
    protected void Start(Func<Task> work) => Task.Run(async () =>
    {
        try
        {
            await work();
        }
        catch (Exception) when (Closing.IsCancellationRequested)
        {
        }
        catch (Exception error)
        {
            Log.Error("#esrv# A worker of the connection failed", error);
            ReportError(error.Message);
        }
    });

    protected void ReportError(string text) => OnMainThread(() => OnSendError?.Invoke(text));

    /// <summary>Runs an action on the main thread, unless the transport has been closed by then.</summary>
    protected void OnMainThread(Action action) => main.Post(() =>
    {
        if (!Closing.IsCancellationRequested)
        {
            action();
        }
    });
}
