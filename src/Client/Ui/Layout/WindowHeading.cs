using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Layout;

/// <summary>
/// Marks a window that fills the screen and has a title and a back button at the top. Panels that appear over it leave
/// these free.
/// </summary>
public sealed class WindowHeading : Component;
