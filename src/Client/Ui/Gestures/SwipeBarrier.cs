using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Gestures;

/// <summary>
/// Keeps presses that begin on this element from becoming swipes, for example because players drag something there.
/// </summary>
public sealed class SwipeBarrier : Component;
