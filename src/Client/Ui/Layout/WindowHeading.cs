using Kesh.Client.Ui.Markup;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Layout;

/// <summary>
/// Marks a window that fills the screen and has a title and a back button at the top. The bar with gold and gems can
/// appear over such a window, but doesn't cover its title and button.
/// </summary>
public sealed class WindowHeading : Component
{
    /// <summary>The title. In wide windows, the bar has room beside it.</summary>
    [Authored]
    public UiRect Title { get; set; } = null!;
}
