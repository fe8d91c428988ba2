namespace Kesh.Core.Events;

/// <summary>
/// Phases of starting and loading that begin or end.
/// The comment behind a member names its payload; without one it is raised bare.
/// </summary>
[Channel(Delivery.Direct)]
public enum ProfilerEvent
{
    Undefined,
    ProcessStarted, // Process
    ProcessFinished, // Process
}
