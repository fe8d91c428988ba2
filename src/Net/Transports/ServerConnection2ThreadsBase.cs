using Kesh.Runtime;

namespace Kesh.Net.Transports;

/// <summary>
/// Moves frames between us and the game server with two background workers, one that sends and one that listens.
/// The owner attaches its callbacks right after construction. After <see cref="Close"/> none of them is called.
/// </summary>
public abstract class ServerConnection2ThreadsBase(MainThread main) : IDisposable
{
    private readonly CancellationTokenSource _closing = new();

    /// <summary>
    /// One message body, inflated, and its length. Called by a worker, which may use the bytes again.
    /// </summary>
    public Action<byte[], int>? OnDataReceived { get; set; }

    /// <summary>The one way in which a running transport reports trouble. Called on the main thread.</summary>
    public Action<string>? OnSendError { get; set; }

    public Action? OnSendSuccess { get; set; }

    protected CancellationToken Closing => _closing.Token;

    /// <summary>Ends when the transport can send.</summary>
    public abstract Task WhenConnected { get; }

    /// <summary>Hands over one whole frame and returns at once.</summary>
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

    /// <summary>Runs a worker until the transport closes; what escapes it ends the transport.</summary>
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

    /// <summary>What is still on its way when the transport closes is dropped.</summary>
    protected void OnMainThread(Action action) => main.Post(() =>
    {
        if (!Closing.IsCancellationRequested)
        {
            action();
        }
    });
}
