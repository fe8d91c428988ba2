namespace Kesh.Runtime;

// The game's objects belong to levels: the process, a login or a scene. When a level starts, it creates the objects
// that implement an interface of this file. The level calls them in the order of their bindings, and disposes them when
// it ends.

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
