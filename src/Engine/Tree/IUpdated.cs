namespace Kesh.Engine.Tree;

/// <summary>
/// A component that is called once a frame while it runs. Components are called in the order in which they were
/// enabled.
/// </summary>
public interface IUpdated
{
    void Update();
}

/// <summary>A component that is called once a frame, after all updates and the waits that end in this frame.</summary>
public interface ILateUpdated
{
    void LateUpdate();
}
