/*
 * Shows a row for each network that has a record in the player's language and is available, and
 * signs in or out when its button is clicked. Signing in runs through LoginAndLinkSocnet, which
 * logs in, caches the login, links the account on the server and lets CheckAccountCollisions act
 * on the reply. If the account belongs to another player, AccountSelectWindow asks who plays, and
 * OnSelectUser carries out the answer. A failed sign-in ends in OnAuthorizationException, which
 * logs out and shows an alert.
 */
using System.Globalization;
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Platform.Social;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.Settings;

/// <content>The accounts with which the player can continue on another device.</content>
[MayLack(InnerRefRole.Google, InnerRefRole.SignWithApple, StateRole.SocialLogOut)]
public sealed partial class SettingsWindow
{
    /// <summary>
    /// Pairs each network with its row in the layout. ShowAccounts goes through the pairs, and
    /// UpdateSocialButton uses them to find the row of a single network.
    /// </summary>
    private static readonly (SocialNets Net, InnerRefRole Row)[] Nets =
    [
        (SocialNets.Brennic, InnerRefRole.Brennic),
        (SocialNets.GooglePlay, InnerRefRole.Google),
        (SocialNets.SignInWithApple, InnerRefRole.SignWithApple),
    ];

    private void ShowAccounts()
    {
        foreach (var (net, row) in Nets)
        {
            var record = Storage.SocialNets.Values.FirstOrDefault(
                record => record.SocId == net.GetNetIdServer() && record.Language.Contains(userInfo.PrefsData.Lang ?? ""));
            if (record == null || !social.IsAvailable(net))
            {
                continue;
            }

            if (net.IsLoggedIn() && !social.IsLinked(net))
            {
                // The device is signed in to an account that doesn't belong to this player, so sign out.
                net.Logout();
            }

            SetState(net.GetStateRole());
            // The layout may lack the Google and Apple rows, as MayLack declares. The network's
            // state is set either way, but there is a button to fill only if the row exists.
            if (GetInnerRef(row) is { } view)
            {
                view.SetText(TextRole.Open, record.Title);
                view.SetText(TextRole.Close, record.AlterTitle);
                view.OnClick(ButtonRole.Social, () => OnSocialButtonClick(net));
                UpdateSocialButton(net);
            }
        }
    }

    private void UpdateSocialButton(SocialNets net)
    {
        // Signing in can finish after the window is gone, so IsDestroyed is checked before the row
        // is looked up. The network must be one of Nets, because for another one Array.Find
        // returns a default pair whose Row says nothing about it.
        if (!IsDestroyed && GetInnerRef(Array.Find(Nets, row => row.Net == net).Row) is { } view)
        {
            view.SetState(StateRole.Reset);
            view.SetState(net.IsLoggedIn() ? StateRole.Closed : StateRole.Opened);
        }
    }

    private void OnSocialButtonClick(SocialNets net)
    {
        if (!net.IsLoggedIn())
        {
            LoginAndLinkSocnet(net).Forget("#social# Signing in");
            return;
        }

        ScreenType.PopupTwoOptions.Open(new TwoOptionsWindow.Context
        {
            StateRole = StateRole.SocialLogOut, SocNet = net, Callback = () => LogOut(net),
        });
    }

    private void LogOut(SocialNets net)
    {
        net.Logout();
        social.UnlinkSocNet(net);
        // Comes last because the button's look depends on IsLoggedIn, which the logout changes.
        UpdateSocialButton(net);
    }

    private async Task LoginAndLinkSocnet(SocialNets net)
    {
        Log.Info($"#social# LoginAndLinkSocnet {net}");
        try
        {
            await net.Login();
            await social.CacheSocNetAuthInfo(net);
            await CheckAccountCollisions(net, await Link(net), mayReplace: true);
        }
        catch (Exception error)
        {
            OnAuthorizationException(net, error);
        }

        // Reached after success and failure alike, because the catch doesn't rethrow. If the
        // account belongs to another player, this runs while the question is still open, because
        // AskWhoPlays doesn't wait for the answer.
        UpdateSocialButton(net);
    }

    /// <summary>
    /// Returns the server's reply unexamined, so the caller must pass it to FindError. The first
    /// attempts leave shouldRelocate false; OnSelectUser sets it once the user has chosen to stay
    /// with the current player. The finally block takes the waiting screen away even if the request
    /// throws.
    /// </summary>
    private async Task<string?> Link(SocialNets net, bool shouldRelocate = false)
    {
        ScreenType.Waiting.Open(unique: true);
        try
        {
            return await social.LinkSocNet(net, shouldRelocate);
        }
        finally
        {
            ScreenType.Waiting.Close();
        }
    }

    /// <param name="response">The server's reply to the request to link the account.</param>
    /// <param name="mayReplace">
    /// Whether the account may replace another one of <paramref name="net"/> that the player already has.
    /// </param>
    private async Task CheckAccountCollisions(SocialNets net, string? response, bool mayReplace)
    {
        Log.Info($"#social# CheckAccountCollisions {net} {response}");
        switch (SocialController.FindError(response))
        {
            case null:
                Log.Info($"#social# success connect socnet {net}");
                break;
            case SocialNetLoginException.ERROR_USER_LOGIN_CONFLICT:
                // This conflict isn't thrown as an error, because the user can settle it. The same
                // reply also describes the other player, which is what the question shows.
                var (other, hasOwn) = SocialUserInfo.Read(response!);
                AskWhoPlays(net, other, hasOwn);
                break;
            // Removes the player's earlier account of this network and links again. The second
            // check passes mayReplace as false, so if the server still reports
            // ERROR_SOCNET_EXISTS, the last case throws and the recursion ends after one repeat.
            case SocialNetLoginException.ERROR_SOCNET_EXISTS when mayReplace:
                await social.DisconnectSocNet(net);
                await CheckAccountCollisions(net, await Link(net), mayReplace: false);
                break;
            case var error:
                throw new SocialNetLoginException(0, error);
        }
    }

    private void AskWhoPlays(SocialNets net, SocialUserInfo other, bool hasOwn) => ScreenType.AccountSelect.Open(new AccountSelectWindow.Context
    {
        SocialUserInfo = other,
        SocialNet = net,
        HasOwn = hasOwn,
        Callback = uid => OnSelectUser(net, other, uid).Forget("#social# Choosing who plays"),
        OnSkipCallback = () => LogOut(net),
    });

    /// <summary>
    /// The uid is one of the two ids offered by AccountSelectWindow. If the other player is 7 and
    /// the current one is 5, choosing 7 calls Relocate with "7" and "5", while choosing 5 links the
    /// account again with shouldRelocate set.
    /// </summary>
    private async Task OnSelectUser(SocialNets net, SocialUserInfo other, int uid)
    {
        try
        {
            if (uid == other.UserId)
            {
                await social.Relocate(ToText(uid), ToText(userInfo.Id.Value), net, isFullRelocate: true);
            }
            else if (SocialController.FindError(await Link(net, shouldRelocate: true)) is { } error)
            {
                throw new SocialNetLoginException(0, error);
            }
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            // A cancellation isn't handled here, because it only means that the game has reloaded in the meantime.
            OnAuthorizationException(net, error);
        }

        static string ToText(int id) => id.ToString(CultureInfo.InvariantCulture);
    }

    private void OnAuthorizationException(SocialNets net, Exception error)
    {
        Log.Warning($"#social# OnAuthorizationException {error.Message}");
        // Signs the device out again, so that it doesn't stay signed in to an account whose
        // linking failed. This also refreshes the button.
        LogOut(net);

        // The sign-in window may still show a new code, which leads to no account now.
        ScreenType.PhoneSignIn.Close();
        ScreenType.PopupAlert.Open(new AlertContext("", Storage.GetPhrase("SomethingWentWrong"), null));
    }
}
