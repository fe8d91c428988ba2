using Kesh.Client.Battle.Match;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Events;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Asks whether the player really wants to leave the battle. The window also closes when any other window does.
/// </summary>
[UiScreen(ScreenType.FightEscape)]
public sealed class FightEscapeWindow(UserInfo user, BattleContext battleContext) : Window
{
    /// <summary>
    /// Time until the battle's result appears after the player has left, in seconds. Until then, the field stays dark.
    /// </summary>
    private const float ResultDelay = 0.6f;

    private const float FadeSeconds = 0.25f;

    /// <summary>Always false. Otherwise the player could leave the battle by accident with the Enter key.</summary>
    public override bool AgreesByKey => false;

    protected override void OnOpen(object? context)
    {
        FadeAfterClose = 0f;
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
        (FadeAfterClose, FadeDelay) = (FadeSeconds, ResultDelay);
        _ = SetState(StateRole.FadeOut);
        KeepInFront(true);
        CloseSelf();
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
}
