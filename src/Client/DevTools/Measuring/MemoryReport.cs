using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Time;

namespace Kesh.Client.DevTools.Measuring;

/// <summary>
/// Logs how much memory the game takes at home and in battles, and how long collections of garbage have interrupted
/// rounds.
/// </summary>
internal sealed class MemoryReport
{
    /// <summary>Time to wait at home before measuring, in seconds.</summary>
    private const float Rest = 10f;

    /// <summary>Speed of the fights. At normal speed, a battle takes minutes.</summary>
    private const float FightSpeed = 4f;

    private const int FramesBetweenMeasurements = 30;

    private static readonly ScreenType[] Results = [ScreenType.FightFinishDuel, ScreenType.FightRewardsDuel];

    private readonly AppContext _app = ConsoleCommands.Get<AppContext>();
    private long _resident;
    private long _managed;
    private TimeSpan _paused;
    private TimeSpan _longestPause;
    private string _cause = "";

    /// <summary>Waits at home, and then lets two bots play battles.</summary>
    public async Task Run(int battles)
    {
        await Waits.WaitSecondsRealtime(Rest);
        Measure();
        Tell("Home");
        var (autoPlay, speed) = (Tweaks.Instance.AutoPlay, Tweaks.Instance.FightSpeedFactor);
        (Tweaks.Instance.AutoPlay, Tweaks.Instance.FightSpeedFactor) = (true, FightSpeed);

        // The bots shouldn't think, because nothing new is created meanwhile.
        var thinking = ConsoleCommands.Get<Storage>().GameSettings.BotFightUndoDelay.Data;
        var (min, max) = (thinking.Min, thinking.Max);
        (thinking.Min, thinking.Max) = (0, 0);
        for (var i = 1; i <= battles; i++)
        {
            await CommandLine.Run(["close_all_popups", "pve"]);
            await Waits.WaitForCondition(() => _app.AppPhase.Value == AppPhase.Battle);
            await PlayBattle();
            Tell($"Battle {i}");
        }

        (Tweaks.Instance.AutoPlay, Tweaks.Instance.FightSpeedFactor) = (autoPlay, speed);
        (thinking.Min, thinking.Max) = (min, max);
    }

    private async Task PlayBattle()
    {
        for (var frame = 0; _app.AppPhase.Value == AppPhase.Battle; frame++)
        {
            var paused = GC.GetTotalPauseDuration();
            if (frame > 0 && ScreenType.HudNew.IsOpened() && paused - _paused > _longestPause)
            {
                var collection = GC.GetGCMemoryInfo(GCKind.Any);
                (_longestPause, _cause) = (paused - _paused, $" (generation {collection.Generation}{(collection.Concurrent ? ", in the background" : "")})");
            }

            _paused = paused;
            if (frame % FramesBetweenMeasurements == 0)
            {
                Measure();
                foreach (var screen in Results)
                {
                    if (screen.IsOpened())
                    {
                        screen.Close();
                    }
                }
            }

            await Waits.WaitOneFrame();
        }
    }

    private void Measure()
    {
        _resident = Math.Max(_resident, Environment.WorkingSet);
        _managed = Math.Max(_managed, GC.GetGCMemoryInfo().TotalCommittedBytes);
    }

    /// <summary>Logs the highest values since the previous call.</summary>
    private void Tell(string what)
    {
        ConsoleCommands.Tell(
            $"#memory# {what}: {_resident >> 20} MB resident, {_managed >> 20} MB managed, longest pause {_longestPause.TotalMilliseconds:F0} ms{_cause}");
        (_resident, _managed, _longestPause, _cause) = (0, 0, TimeSpan.Zero, "");
    }
}
