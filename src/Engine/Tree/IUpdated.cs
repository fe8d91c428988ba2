namespace Kesh.Engine.Tree;

/// <summary>Called once a frame while the component runs, in the order in which components were enabled.</summary>
public interface IUpdated
{
    void Update();
}

/// <summary>Called once a frame after all updates and routines.</summary>
public interface ILateUpdated
{
    void LateUpdate();
}
