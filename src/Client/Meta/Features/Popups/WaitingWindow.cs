using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>Blocks clicks while the player has to wait, for example for the server.</summary>
[UiScreen(ScreenType.Waiting)]
public sealed class WaitingWindow : Window;
