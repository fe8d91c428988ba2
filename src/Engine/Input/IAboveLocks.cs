namespace Kesh.Engine.Input;

/// <summary>A component whose node, with all in it, can be touched although the rest is locked.</summary>
public interface IAboveLocks
{
    bool IsAboveLocks { get; }
}
