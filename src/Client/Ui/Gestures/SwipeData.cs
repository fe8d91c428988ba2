using Kesh.Client.Ui.Views;

namespace Kesh.Client.Ui.Gestures;

public enum SwipeDirection { FromLeftToRight = 0, FromRightToLeft = 1 }

/// <summary>What <c>UiEvent.Swipe</c> tells.</summary>
public readonly record struct SwipeData(SwipeDirection Direction, SwipeContext Context);
