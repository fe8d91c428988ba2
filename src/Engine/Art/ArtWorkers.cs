using Kesh.Runtime;

namespace Kesh.Engine.Art;

/// <summary>
/// Threads that draw pictures, the most urgent batch first. They don't belong to the .NET thread pool, because some
/// drawings wait for files that the pool reads. If drawings occupied the whole pool, reading would take very long.
/// </summary>
internal sealed class ArtWorkers
{
    /// <summary>
    /// Batches with drawings that no thread has taken yet. The list is also the lock for all state of this class.
    /// </summary>
    private readonly List<Batch> _batches = [];
    private int _running;
    private int _most = 1;

    /// <summary>Maximum number of threads. If it is reduced, surplus threads end after their current drawing.</summary>
    public int Most
    {
        get => _most;
        set
        {
            lock (_batches)
            {
                _most = value;
            }
        }
    }

    /// <summary>Draws a batch. The task ends when all its drawings are finished.</summary>
    /// <param name="order">Batches with lower numbers are drawn first.</param>
    /// <param name="draw">Called for each path, on several threads at once.</param>
    public Task Draw(int order, IReadOnlyList<string> paths, Action<string> draw)
    {
        if (paths.Count == 0)
        {
            return Task.CompletedTask;
        }

        var batch = new Batch(order, paths, draw);
        lock (_batches)
        {
            _batches.Add(batch);
            for (var i = 0; i < paths.Count && _running < _most; i++)
            {
                _running++;
                new Thread(Work) { IsBackground = true, Name = "Art" }.Start();
            }
        }

        return batch.Drawn.Task;
    }

    private void Work()
    {
        while (Next() is var (batch, path))
        {
            try
            {
                batch.Draw(path);
            }
            catch (Exception error)
            {
                Log.Error($"#art# {path}", error);
            }

            if (Interlocked.Decrement(ref batch.Left) == 0)
            {
                batch.Drawn.SetResult();
            }
        }
    }

    private (Batch Batch, string Path)? Next()
    {
        lock (_batches)
        {
            if (_running > _most || _batches.MinBy(static b => b.Order) is not { } batch)
            {
                _running--;
                return null;
            }

            var path = batch.Paths[batch.Taken++];
            if (batch.Taken == batch.Paths.Count)
            {
                _batches.Remove(batch);
            }

            return (batch, path);
        }
    }

    private sealed class Batch(int order, IReadOnlyList<string> paths, Action<string> draw)
    {
        public int Left = paths.Count;

        public int Order { get; } = order;

        public IReadOnlyList<string> Paths { get; } = paths;

        public Action<string> Draw { get; } = draw;

        public int Taken { get; set; }

        public TaskCompletionSource Drawn { get; } = new(TaskCreationOptions.RunContinuationsAsynchronously);
    }
}
