using Kesh.Engine.Tree;

namespace Kesh.Engine.Input;

/// <summary>
/// Lets players tap quickly on the buttons inside this node, even if another button moves under the pointer between two
/// taps. For example, when a player places a card of their hand, the next card takes its place. Without this component,
/// taps on that card would be ignored until the player pauses.
/// </summary>
/// <remarks>Use it only if a tap by mistake does no harm. Placing a card can be undone.</remarks>
public sealed class TappedAsOne : Component;
