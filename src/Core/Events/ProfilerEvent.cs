namespace Kesh.Core.Events;

/// <summary>Raised to start or stop the measurement of a phase of the game.</summary>
[Channel(Delivery.Direct)]
public enum ProfilerEvent
{
    Undefined,
    [Carries("Process")] ProcessStarted,
    [Carries("Process")] ProcessFinished,
}
