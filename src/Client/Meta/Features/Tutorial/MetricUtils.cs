using Kesh.Client.User.Commands;

namespace Kesh.Client.Meta.Features.Tutorial;

/// <summary>Tells how far newcomers come.</summary>
public static class MetricUtils
{
    public static void SendMetric(string eventName) => new TutorialStepCompleteCommand(eventName).Send();
}
