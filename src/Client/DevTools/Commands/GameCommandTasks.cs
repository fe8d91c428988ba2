using Kesh.Core.Amf3;
using Kesh.Core.Time;
using Kesh.Net.Commands;

namespace Kesh.Client.DevTools.Commands;

internal static class GameCommandTasks
{
    private const float LongestWait = 10f;

    /// <summary>Sends the command and returns the reply. Throws if the server refuses the command.</summary>
    public static Task<Amf> Ask(this CommandBase command)
    {
        var reply = new TaskCompletionSource<Amf>();
        command.OnSuccess = data => reply.TrySetResult(data);
        command.OnError = error => reply.TrySetException(new CommandRefused($"The server refuses {command.Rc}: {error}"));
        command.Send();
        return reply.Task;
    }

    /// <summary>
    /// Waits for a task, but at most ten seconds. Use this for steps that can be skipped if there is no answer.
    /// </summary>
    public static async Task WaitShortly(this Task task)
    {
        using var answered = new CancellationTokenSource();
        try
        {
            await await Task.WhenAny(task, Waits.WaitSecondsRealtime(LongestWait, answered.Token));
        }
        finally
        {
            answered.Cancel();
        }
    }
}
