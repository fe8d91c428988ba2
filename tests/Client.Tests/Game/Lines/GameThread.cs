using System.Runtime.ExceptionServices;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>The thread on which one game runs. Each of several games has its own.</summary>
public sealed class GameThread : IDisposable
{
    private readonly SemaphoreSlim _begin = new(0);
    private readonly SemaphoreSlim _end = new(0);
    private readonly Thread _thread;
    private Action? _work;
    private ExceptionDispatchInfo? _error;

    public GameThread(string name)
    {
        _thread = new Thread(Work) { Name = name, IsBackground = true };
        _thread.Start();
    }

    /// <summary>
    /// Starts the work and returns at once, so that the other games can run at the same time. <see cref="Await"/> waits
    /// for its end.
    /// </summary>
    public void Begin(Action work)
    {
        _work = work;
        _begin.Release();
    }

    public void Await()
    {
        _end.Wait();
        var error = _error;
        _error = null;
        error?.Throw();
    }

    public void Run(Action work)
    {
        Begin(work);
        Await();
    }

    public void Dispose()
    {
        _work = null;
        _begin.Release();
        _thread.Join();
        _begin.Dispose();
        _end.Dispose();
    }

    private void Work()
    {
        while (true)
        {
            _begin.Wait();
            if (_work == null)
            {
                return;
            }

            try
            {
                _work();
            }
            catch (Exception error)
            {
                _error = ExceptionDispatchInfo.Capture(error);
            }

            _end.Release();
        }
    }
}
