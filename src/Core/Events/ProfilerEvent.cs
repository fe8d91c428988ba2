namespace Kesh.Core.Events;

/// <summary>Raised when a phase of the game begins or ends.</summary>
[Channel(Delivery.Direct)]
public enum ProfilerEvent
{
    Undefined,
    [Carries("Process")] ProcessStarted,
    [Carries("Process")] ProcessFinished,
}
