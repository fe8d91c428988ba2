namespace Kesh.Engine.Input;

/// <summary>
/// A component that decides whether its node, with everything below it, can be touched while the rest of the UI is
/// locked.
/// </summary>
public interface IAboveLocks
{
    bool IsAboveLocks { get; }
}
