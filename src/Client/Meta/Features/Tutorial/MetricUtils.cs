using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Platform.Facebook;
using Kesh.Client.Platform.Tolv;
using Kesh.Client.User.Commands;

namespace Kesh.Client.Meta.Features.Tutorial;

/// <summary>
/// Reports how far new players get in the tutorial, and how long loading, battles and other processes take.
/// </summary>
public static class MetricUtils
{
    /// <summary>Added to the id of a process to get the id under which its missed frames are reported.</summary>
    private const int MissedFrames = 1000;

    public static void SendMetric(string eventName)
    {
        FacebookUtils.LogEvent(eventName);
        new TutorialStepCompleteCommand(eventName).Send();
    }

    public static void SendProcessMetric(ProcessInfo info)
    {
        var (metrics, process) = (TOLVMetrics.getInstance(), (int)info.Process);
        metrics.AddMetric("kesh_process_duration", (int)Math.Round(info.RealtimeDuration * 1000.0), info.Number, process);
        metrics.AddMetric("kesh_process_missed_frames", info.MissedFrames, info.Number, process + MissedFrames);
    }
}
