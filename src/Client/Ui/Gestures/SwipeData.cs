/*
 * Carries a swipe's direction and the context found under the finger to subscribers.
 */
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Ui.Gestures;

public enum SwipeDirection { FromLeftToRight = 0, FromRightToLeft = 1 }

/// <summary>Data of <c>UiEvent.Swipe</c>.</summary>
public readonly record struct SwipeData(SwipeDirection Direction, SwipeContext Context);
