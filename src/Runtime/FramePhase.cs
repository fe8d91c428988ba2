namespace Kesh.Runtime;

/// <summary>The phases of a displayed frame, in the order in which they run.</summary>
public enum FramePhase
{
    /// <summary>The phase in which services and components are updated.</summary>
    Update,

    /// <summary>
    /// The phase in which waits for a frame, a time or a condition end. The code that waited continues at once.
    /// </summary>
    Routines,

    /// <summary>
    /// The phase for updates that need the results of all other updates, such as following another node.
    /// </summary>
    LateUpdate,

    Draw,

    EndOfFrame,
}
