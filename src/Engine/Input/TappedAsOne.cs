using Kesh.Engine.Tree;

namespace Kesh.Engine.Input;

/// <summary>
/// Makes its node one button for taps that continue in one place, such as a hand of cards: when one is placed, the next moves under the
/// pointer. What it does can be taken back, so players who have been tapping since before it appeared needn't pause either.
/// </summary>
public sealed class TappedAsOne : Component;
