namespace Kesh.Runtime;

public static class TaskExtensions
{
    /// <summary>Lets a task run without awaiting it. A failure is logged; a cancellation isn't.</summary>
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
