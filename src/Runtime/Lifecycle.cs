namespace Kesh.Runtime;

// The game has levels for the process, a login and a scene. A level creates the objects that implement one of these
// interfaces when it starts, and calls them in the order of their bindings. It disposes them when it ends.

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
    /// <summary>Called once per frame, after all updates and waits.</summary>
    void LateTick();
}
