using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>
/// Blocks clicks while the player has to wait, for example for the server. It becomes visible only after a moment, and
/// only while no window is above it. Otherwise, both would darken the game.
/// </summary>
[UiScreen(ScreenType.Waiting)]
public sealed class WaitingWindow : Window
{
    public override bool Dissolves => GetObject(ObjectRole.Panel)!.Get<AlphaGroup>()!.Alpha > 0f;

    protected override void OnOpen(object? context)
    {
        _ = SetState(StateRole.Loading);
        WhileOpened.Add(Streams.Subscribe<ScreenType>(UiEvent.ScreenActivated, _ => UpdateLook()));
    }

    private void UpdateLook()
    {
        var look = UIController.IsCovered(ScreenType) ? StateRole.Invisible : StateRole.Loading;
        if (look != LastState)
        {
            _ = SetState(look);
        }
    }
}
