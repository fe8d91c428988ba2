namespace Kesh.Runtime;

// What one of the game's levels (of the process, of a login, of a scene) does with its objects: those that implement one
// of these are made when it starts and get its calls, in the order of their bindings. IDisposable is called when it ends.

public interface IInitializable
{
    /// <summary>Once, when everything of the level is bound.</summary>
    void Initialize();
}

public interface ITickable
{
    /// <summary>Once a frame.</summary>
    void Tick();
}

public interface ILateTickable
{
    /// <summary>Once a frame, after all updates and routines.</summary>
    void LateTick();
}
