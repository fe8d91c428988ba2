namespace Kesh.Runtime;

/// <summary>The phases of a displayed frame, in the order in which they run.</summary>
public enum FramePhase
{
    /// <summary>Updates of services and components.</summary>
    Update,

    /// <summary>Waits for a frame, a time or a condition end here.</summary>
    Routines,

    /// <summary>Updates that need the results of all others, such as following another node.</summary>
    LateUpdate,

    Draw,

    EndOfFrame,
}
