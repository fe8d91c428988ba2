using System.Numerics;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>New position of the pointer while the player drags a card out of the hand.</summary>
/// <param name="Position">Position in the window, in pixels.</param>
public readonly record struct CardDragInfo(Vector2 Position);
