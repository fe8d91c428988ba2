using Kesh.Engine.Tree;

namespace Kesh.Engine.Input;

/// <summary>
/// Makes everything on its node count as one button in a series of quick taps. For example, when a player places a card
/// of their hand, the next card moves under the pointer. Without this component, taps on that card would be ignored
/// until the player pauses.
/// </summary>
/// <remarks>Use it only if a tap by mistake does no harm. Placing a card can be undone.</remarks>
public sealed class TappedAsOne : Component;
