/*
 * Builds on one value, userInfo.AccountDeletionTime, which GetAccountDeletionState compares with
 * the server's time to decide what the block shows. Each of the two buttons opens a popup, and
 * when that closes with the player's consent, AskServer sends the request. Success writes
 * ACCOUNT_DELETE_START_KEY to the user's values, and the subscription made in ShowDeletion then
 * recalculates the time and redraws the block.
 */
using System.Globalization;
using System.Text.Json.Nodes;
using Kesh.Client.Platform.Social;
using Kesh.Client.Platform.Tolv;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Time;
using Kesh.Net.Http;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Features.Settings;

/// <content>
/// Deleting the player's account. They can cancel this for some time. On Android devices, the settings don't offer it.
/// </content>
public sealed partial class SettingsWindow
{
    /// <summary>
    /// Runs only while the deletion can still be cancelled. Each redraw disposes it and starts a
    /// new one if needed, and OnClose disposes the last.
    /// </summary>
    private IDisposable? _subscriptionTimer;

    private enum AccountDeletionState
    {
        Default,
        CancelAllowed,
        Deleting,
    }

    protected override void OnClose() => _subscriptionTimer?.Dispose();

    private void ShowDeletion()
    {
        WhileOpened.Add(userInfo.KeyValue.Changes.Subscribe(_ =>
        {
            userInfo.UpdateAccountDeletionTime();
            UpdateAccountDeletingVisual();
        }));
        // The setting is in seconds and the popup expects days, so 604800 becomes "7".
        OnClick(ButtonRole.DeleteAccount, () => ScreenType.PopupDeleteAccount.OpenWithOnCloseCallback<PopupDeleteAccountWindow>(
            popup => AskServer(popup.IsDeleting, "User:gdprDeleteRequest", () => $"{serverTime.UtcNow.GetUnixTimeStampUtc()}"),
            context: (Storage.Settings.AccountDeletionTime / 86400).ToString(CultureInfo.InvariantCulture)));
        OnClick(ButtonRole.CancelAccountDeletion, () => ScreenType.PopupCancelAccountDeletion.OpenWithOnCloseCallback<PopupCancelDeletionWindow>(
            popup => AskServer(popup.IsCanceling, "User:gdprDeleteRequestCancel", static () => "")));
        UpdateAccountDeletingVisual();
    }

    /// <summary>
    /// DateTime.MinValue means that no deletion is pending. The comparison is strict: for a
    /// deletion time of 12:00:00, the state is CancelAllowed at 11:59:59 and Deleting from 12:00:00
    /// on.
    /// </summary>
    private AccountDeletionState GetAccountDeletionState() =>
        userInfo.AccountDeletionTime == DateTime.MinValue ? AccountDeletionState.Default
        : userInfo.AccountDeletionTime > serverTime.UtcNow ? AccountDeletionState.CancelAllowed
        : AccountDeletionState.Deleting;

    private void UpdateAccountDeletingVisual()
    {
        // Must precede the new subscription below, or each redraw would leave another timer
        // running.
        _subscriptionTimer?.Dispose();
        if (JavaBridge.IsRealPhone)
        {
            _ = SetState(StateRole.DeleteAccountHide);
            return;
        }

        _ = SetState(StateRole.DeleteAccountShow);
        var state = GetAccountDeletionState();
        GetInnerRef(InnerRefRole.DeleteAccountBlock)!.SetState(state switch
        {
            AccountDeletionState.Default => StateRole.DeleteAccount,
            AccountDeletionState.CancelAllowed => StateRole.CancelAccountDeletion,
            _ => StateRole.DeletionInProgress,
        });
        if (state == AccountDeletionState.CancelAllowed)
        {
            _subscriptionTimer = EverySecond(UpdateTimer);
        }
    }

    private void UpdateTimer()
    {
        var left = userInfo.AccountDeletionTime - serverTime.UtcNow;
        // Zero counts as over, in line with GetAccountDeletionState, which returns Deleting at
        // that moment. The redraw therefore stops this timer and starts no other.
        if (left <= TimeSpan.Zero)
        {
            UpdateAccountDeletingVisual();
        }
        else
        {
            GetInnerRef(InnerRefRole.DeleteAccountBlock)!.SetTextValues(TextRole.Timer, Storage.GetFormattedTime(left));
        }
    }

    /// <summary>
    /// The flag comes from the closed popup and is false if the player left it without confirming,
    /// in which case nothing is sent.
    /// </summary>
    private void AskServer(bool isMeant, string action, Func<string> getNote)
    {
        if (isMeant)
        {
            SendDeleteCommand(action, getNote).Forget("#settings# Deleting the account");
        }
    }

    /// <summary>
    /// Asks the server to start or cancel the deletion. The window changes only after the server has agreed.
    /// </summary>
    private async Task SendDeleteCommand(string action, Func<string> getNote)
    {
        var session = sessionManager.Session!;
        ScreenType.Waiting.Open(unique: true);
        string? error;
        try
        {
            error = SocialController.FindError(await request.MakeCustomRequest(
                action, session.Content!.ServerUrl!.OriginalString, new JsonObject { ["uid"] = userInfo.Id.Value, ["key"] = session.Esrv!.Key },
                json: false, post: false));
        }
        catch (HttpRequestFailed failure)
        {
            // Treated like an error in the reply, with a warning in the log and an alert.
            // Exceptions of other types aren't caught here and reach the Forget call in AskServer.
            error = failure.Message;
        }
        finally
        {
            ScreenType.Waiting.Close();
        }

        // If the game was reloaded in the meantime, it gets the current state from the server anyway.
        if (IsDestroyed)
        {
            return;
        }

        if (error == null)
        {
            // The note is made only now, so for a deletion it holds the server time at which the
            // reply was handled, not that of the click. For a cancellation it is empty.
            userInfo.SetValue(UserInfo.ACCOUNT_DELETE_START_KEY, getNote());
            return;
        }

        Log.Warning($"#settings# {action}: {error}");
        ScreenType.PopupAlert.Open(new AlertContext("", Storage.GetPhrase("SomethingWentWrong"), null));
    }
}
