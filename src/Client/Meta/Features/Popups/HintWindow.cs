using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>Shows a short text. Closes when the animations of the state <see cref="StateRole.FadeIn"/> end.</summary>
[UiScreen(ScreenType.Hint)]
public sealed class HintWindow : Window
{
    protected override void OnOpen(object? context)
    {
        SetText(TextRole.Description, context as string);

        // The hint explains something in the window below, so it ends when the player goes on to another one. Bubbles
        // explain something in the same window.
        Streams.AddRange(
            WhileOpened,
            Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, opened => OnChange(opened.Screen)),
            Streams.Subscribe<ScreenType>(UiEvent.ScreenClosed, OnChange));
        CloseAfter(SetState(StateRole.FadeIn)).Forget("#ui# Hint");
    }

    private void OnChange(ScreenType screen)
    {
        if (screen is not (ScreenType.Hint or ScreenType.Waiting) && !ScreenTypeExt.Bubbles.Contains(screen))
        {
            CloseSelf();
        }
    }
}
