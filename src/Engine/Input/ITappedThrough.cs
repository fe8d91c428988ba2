namespace Kesh.Engine.Input;

/// <summary>A component whose node, with all in it, players tap through without a pause, such as rewards that show one after the other.</summary>
public interface ITappedThrough
{
    bool IsTappedThrough { get; }
}
