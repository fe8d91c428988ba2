using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using R3;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>
/// Covers the screen while scenes change, and behind a rewarded video. The context can be a state to show.
/// </summary>
[UiScreen(ScreenType.LoadingSplashScreen)]
public sealed class LoadingWindow : Window
{
    protected override void OnOpen(object? context)
    {
        var dissolve = Stage.Dissolve;
        dissolve.IsLoading = true;
        WhileOpened.Add(Disposable.Create(() => dissolve.IsLoading = false));

        // Show messages and videos above the loading picture at once.
        WhileOpened.Add(Streams.Subscribe<ScreenOpeningInfo>(
            UiEvent.ScreenOpened, _ => dissolve.IsLoading = !UIController.IsCovered(ScreenType)));
        SetState(context as StateRole? ?? StateRole.Short);
    }
}
