namespace Kesh.Engine.Input;

/// <summary>
/// A component that tells whether players tap through its node quickly, as they do with rewards that are shown one
/// after the other.
/// </summary>
public interface ITappedThrough
{
    bool IsTappedThrough { get; }

    /// <summary>
    /// Whether players must have had time to see the node, even if they are tapping through one after the other.
    /// </summary>
    bool MustBeSeen => false;
}
