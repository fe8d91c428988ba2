using Kesh.Core.Amf3;
using Kesh.Core.Time;
using Kesh.Net.Commands;

namespace Kesh.Client.DevTools.Commands;

internal static class GameCommandTasks
{
    private const float LongestWait = 10f;

    /// <summary>Sends it and gives the reply. A refusal is an exception.</summary>
    public static Task<Amf> Ask(this CommandBase command)
    {
        var reply = new TaskCompletionSource<Amf>();
        command.OnSuccess = data => reply.TrySetResult(data);
        command.OnError = error => reply.TrySetException(new CommandRefused($"The server refuses {command.Rc}: {error}"));
        command.Send();
        return reply.Task;
    }

    /// <summary>For one step of many: after ten seconds without an answer the next one comes.</summary>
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
