namespace Kesh.Client.App.Container;

// Bound objects that implement one of these are made when their level starts and get its calls, in the order of the
// bindings. IDisposable is called when the level ends.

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
