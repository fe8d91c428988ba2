using System.Numerics;

namespace Kesh.Client.Battle.Input;

/// <summary>A touch that a UI test simulates.</summary>
/// <param name="ScreenPosition">Position in the window, in pixels.</param>
/// <param name="Duration">Number of displayed frames between the touch's beginning and its end.</param>
public sealed record VirtualTouchInfo(Vector2 ScreenPosition, int Duration);
