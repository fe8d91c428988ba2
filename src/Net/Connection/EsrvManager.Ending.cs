using Kesh.Core.Amf3;
using Kesh.Core.Events;

namespace Kesh.Net.Connection;

/// <content>The end of the game.</content>
public sealed partial class EsrvManager
{
    /// <summary>
    /// Sends the commands that are still queued, because the player may have closed the game right after a change. Then
    /// closes the connection. Blocks the main thread until the server has answered all of them, the connection fails or
    /// the time is over.
    /// </summary>
    /// <param name="longest">Maximum time to wait.</param>
    public void SendRest(TimeSpan longest, TimeProvider clock)
    {
        // The rest of the game has ended, so the messages only count as answers.
        using var answers = Streams.Subscribe<Amf>(SyncEvent.ProcessAmfData, reply => TakeAnswered(reply));
        var (start, wait) = (clock.GetTimestamp(), new SpinWait());
        while (_isConnected && (_waitingResponseCommand != null || _commandsToSend.Count > 0) && clock.GetElapsedTime(start) < longest)
        {
            Tick();
            wait.SpinOnce();
            _loop.Main.Drain();
        }

        Disconnect();
    }
}
