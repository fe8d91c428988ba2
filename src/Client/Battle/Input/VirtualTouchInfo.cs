using System.Numerics;

namespace Kesh.Client.Battle.Input;

/// <summary>A finger that only a script moves.</summary>
/// <param name="ScreenPosition">Window pixels.</param>
/// <param name="Duration">Displayed frames until it is lifted.</param>
public sealed record VirtualTouchInfo(Vector2 ScreenPosition, int Duration);
