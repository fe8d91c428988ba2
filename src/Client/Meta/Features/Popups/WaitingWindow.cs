using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>Keeps touches away while a request is on its way.</summary>
[UiScreen(ScreenType.Waiting)]
public sealed class WaitingWindow : Window;
