using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Gestures;

/// <summary>
/// Marks a button that only shows what something contains, such as a chest. The Enter key passes over it, even if it
/// has the role of the window's main button.
/// </summary>
public sealed class ContentsButton : Component;
