namespace Kesh.Engine.Input;

/// <summary>
/// A component on a node that players tap through quickly, such as rewards that are shown one after the other.
/// </summary>
public interface ITappedThrough
{
    bool IsTappedThrough { get; }
}
