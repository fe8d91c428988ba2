namespace Kesh.Runtime;

// Interfaces for the objects of a level, which is the process, a login or a scene. A level creates these objects when
// it starts, calls them in the order of their bindings, and disposes them when it ends.

public interface IInitializable
{
    /// <summary>Called once, when everything in the level is bound.</summary>
    void Initialize();
}

public interface ITickable
{
    /// <summary>Called once per frame.</summary>
    void Tick();
}

public interface ILateTickable
{
    /// <summary>Called once per frame, in <see cref="FramePhase.LateUpdate"/>.</summary>
    void LateTick();
}
