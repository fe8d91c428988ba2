using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Layout;

/// <summary>
/// Marks a window that fills the screen and has a title and a back button at the top. The bar with gold and gems can
/// appear over such a window, but doesn't cover its title and button.
/// </summary>
public sealed class WindowHeading : Component;
