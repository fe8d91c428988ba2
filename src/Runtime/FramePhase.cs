namespace Kesh.Runtime;

/// <summary>The parts of one displayed frame, in the order in which they run.</summary>
public enum FramePhase
{
    /// <summary>Results of workers, ticks of containers and services, components' updates.</summary>
    Update,

    /// <summary>Waits for the next frame, for seconds and for conditions end here.</summary>
    Routines,

    /// <summary>After everything moved: cameras, followers, layout.</summary>
    LateUpdate,

    Draw,

    EndOfFrame,
}
