/*
 * Keeps the time at which the next season starts and compares it with the server's time on every
 * tick. Once it is reached, the same method that ran at startup announces the current season and
 * schedules the following one.
 */
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.BattlePass;

/// <summary>Raises <c>BattlePassChanged</c> when the game has loaded and whenever a new season begins.</summary>
public sealed class BattlePassController(Storage storage, ServerTime serverTime) : IInitializable, ITickable
{
    private DateTime _nextStart;

    public void Initialize() => ScheduleSubscribe();

    public void Tick()
    {
        if (serverTime.UtcNow >= _nextStart)
        {
            ScheduleSubscribe();
        }
    }

    private void ScheduleSubscribe()
    {
        // Read once, so that both season dates refer to the same moment.
        var now = serverTime.UtcNow;
        _nextStart = storage.SeasonSettings.GetNextSeasonStart(now);
        Streams.Raise(SyncEvent.BattlePassChanged, storage.SeasonSettings.GetCurrentSeasonStart(now));
    }
}
