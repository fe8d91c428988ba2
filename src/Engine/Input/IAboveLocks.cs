namespace Kesh.Engine.Input;

/// <summary>
/// A component whose node, with everything below it, can be touched even while the rest of the UI is locked.
/// </summary>
public interface IAboveLocks
{
    bool IsAboveLocks { get; }
}
