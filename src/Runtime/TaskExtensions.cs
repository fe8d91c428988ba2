namespace Kesh.Runtime;

public static class TaskExtensions
{
    /// <summary>For a task that nobody awaits: its failure is logged, its cancellation is silent.</summary>
    public static async void Forget(this Task task, string what)
    {
        try
        {
            await task;
        }
        catch (OperationCanceledException)
        {
        }
        catch (Exception error)
        {
            Log.Error($"{what} failed", error);
        }
    }
}
