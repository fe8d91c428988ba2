using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Meta.Home.Tabs;

/// <summary>What all tabs stand before.</summary>
[UiScreen(ScreenType.Base)]
public sealed class BaseBackgroundWindow : Window
{
    protected override void OnOpen(object? context) => SkipDeactivating = true;
}
