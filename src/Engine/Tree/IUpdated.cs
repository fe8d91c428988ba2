namespace Kesh.Engine.Tree;

/// <summary>
/// A component that is called once a frame while it runs. Components are called in the order in which they started
/// running.
/// </summary>
public interface IUpdated
{
    void Update();
}

/// <summary>
/// A component that is called once a frame while it runs, after all <see cref="IUpdated"/> components, so that it can
/// use their results.
/// </summary>
public interface ILateUpdated
{
    void LateUpdate();
}
