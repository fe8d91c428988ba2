namespace Kesh.Engine.Input;

/// <summary>
/// A component whose node players tap through quickly, such as rewards that are shown one after the other.
/// </summary>
public interface ITappedThrough
{
    bool IsTappedThrough { get; }
}
