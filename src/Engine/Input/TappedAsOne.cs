using Kesh.Engine.Tree;

namespace Kesh.Engine.Input;

/// <summary>
/// Makes its node count as one button in a series of quick taps. A hand of cards needs this, because the next card
/// moves under the pointer when one is placed. Placing a card can be undone, so players who were already tapping don't
/// have to pause first.
/// </summary>
public sealed class TappedAsOne : Component;
