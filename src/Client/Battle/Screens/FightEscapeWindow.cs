using Kesh.Client.Battle.Match;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Ui;
using R3;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Asks whether the player really wants to leave the battle. The window also closes when any other window does. After
/// the player has left, the question stays visible until the battle's result is known, and then falls down. The field
/// stays dark until the next window opens.
/// </summary>
[UiScreen(ScreenType.FightEscape)]
public sealed class FightEscapeWindow(UserInfo user, BattleContext battleContext) : Window
{
    /// <summary>Always false. Otherwise the player could leave the battle by accident with the Enter key.</summary>
    public override bool AgreesByKey => false;

    protected override void OnOpen(object? context)
    {
        SkipDeactivating = false;
        KeepInFront(false);
        _ = SetState(StateRole.Reset);
        CloseOn(ButtonRole.Cancel, ButtonRole.Exit);
        OnClick(ButtonRole.Ok, Escape);
        SetText(TextRole.Description, Storage.GetPhrase(
            battleContext.IsTutorialFight ? "Tutor_leave"
            : battleContext.FightMode != FightMode.Adventure ? "Escape_text"
            : user.AdventureMode.TreasureMap != null ? "Adventure_leave_map" : "Adventure_leave"));
        WhileOpened.Add(Streams.Subscribe<ScreenType>(UiEvent.ScreenClosed, _ => CloseSelf()));
    }

    private void Escape()
    {
        // The shade must also cover the hud until that closes.
        SkipDeactivating = true;
        KeepInFront(true);
        Node.GetOrAdd<AlphaGroup>().BlocksTouches = false;
        CloseSelf();
        Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, EndShade).AddTo(WhileEnabled);
        Streams.Subscribe(UiEvent.CloseAllScreens, () => _ = SetState(StateRole.FadeOut)).AddTo(WhileEnabled);
        if (battleContext.Rooms.OfflineMode)
        {
            Streams.Raise(UiEvent.OfflinePlayerEscape);
        }
        else
        {
            if (!battleContext.Rooms.IsMasterClient)
            {
                Streams.Raise(UiEvent.SlavePlayerEscape);
            }

            Streams.Raise(NetMasterEvent.OpponentEscape, user.Id.Value);
        }

        Streams.Raise(UiEvent.BattleEscape);
    }

    /// <summary>Ends the darkness, because the next window has a shade of its own.</summary>
    private void EndShade(ScreenOpeningInfo opened)
    {
        if (opened.Screen != ScreenType.Waiting)
        {
            Node.ActiveSelf = false;
        }
    }
}
