using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>Shows a short text. Closes when the animations of the state <see cref="StateRole.FadeIn"/> end.</summary>
[UiScreen(ScreenType.Hint)]
public sealed class HintWindow : Window
{
    protected override void OnOpen(object? context)
    {
        SetText(TextRole.Description, context as string);
        CloseAfter(SetState(StateRole.FadeIn)).Forget("#ui# Hint");
    }
}
