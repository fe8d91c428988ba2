using System.Numerics;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>A card of the hand follows the pointer.</summary>
/// <param name="Position">Window pixels.</param>
public readonly record struct CardDragInfo(Vector2 Position);
