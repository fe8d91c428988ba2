using Kesh.Runtime;

namespace Kesh.Engine.Art;

/// <summary>
/// Threads that draw and compress pictures, the most urgent batch first. They don't belong to the .NET thread pool,
/// because drawings would occupy all of it for seconds, and other tasks would have to wait.
/// </summary>
internal sealed class ArtWorkers
{
    /// <summary>
    /// Batches with work that no thread has taken yet. The list is also the lock for all state of this class.
    /// </summary>
    private readonly List<Batch> _batches = [];
    private int _running;
    private int _most = 1;

    /// <summary>Maximum number of threads. If it is reduced, surplus threads end after what they are doing.</summary>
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

    /// <summary>Works through a batch. The task ends when all its items are finished.</summary>
    /// <param name="order">Batches with lower numbers come first.</param>
    /// <param name="work">Called for each item, on several threads at once.</param>
    public Task Do<T>(int order, IReadOnlyList<T> items, Action<T> work)
    {
        if (items.Count == 0)
        {
            return Task.CompletedTask;
        }

        var batch = new Batch(order, items.Count, i =>
        {
            try
            {
                work(items[i]);
            }
            catch (Exception error)
            {
                Log.Error($"#art# {items[i]}", error);
            }
        });
        lock (_batches)
        {
            _batches.Add(batch);
            for (var i = 0; i < items.Count && _running < _most; i++)
            {
                _running++;
                new Thread(Work) { IsBackground = true, Name = "Art" }.Start();
            }
        }

        return batch.Done.Task;
    }

    private void Work()
    {
        while (Next() is var (batch, item))
        {
            batch.Do(item);
            if (Interlocked.Decrement(ref batch.Left) == 0)
            {
                batch.Done.SetResult();
            }
        }
    }

    private (Batch Batch, int Item)? Next()
    {
        lock (_batches)
        {
            if (_running > _most || _batches.MinBy(static b => b.Order) is not { } batch)
            {
                _running--;
                return null;
            }

            var item = batch.Taken++;
            if (batch.Taken == batch.Count)
            {
                _batches.Remove(batch);
            }

            return (batch, item);
        }
    }

    private sealed class Batch(int order, int count, Action<int> work)
    {
        public int Left = count;

        public int Order { get; } = order;

        public int Count { get; } = count;

        public Action<int> Do { get; } = work;

        public int Taken { get; set; }

        public TaskCompletionSource Done { get; } = new(TaskCreationOptions.RunContinuationsAsynchronously);
    }
}
