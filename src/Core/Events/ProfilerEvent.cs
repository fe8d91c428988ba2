namespace Kesh.Core.Events;

/// <summary>Phases of starting and loading that begin or end.</summary>
[Channel(Delivery.Direct)]
public enum ProfilerEvent
{
    Undefined,
    [Carries("Process")] ProcessStarted,
    [Carries("Process")] ProcessFinished,
}
