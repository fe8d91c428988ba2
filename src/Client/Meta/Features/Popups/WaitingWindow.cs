using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>Blocks clicks while a request to the server is running.</summary>
[UiScreen(ScreenType.Waiting)]
public sealed class WaitingWindow : Window;
