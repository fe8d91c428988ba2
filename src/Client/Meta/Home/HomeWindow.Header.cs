/*
 * Shows the player's avatar and win rate and the badges for mail, support answers and community
 * rewards, and opens and closes the profile menu. The update methods read the current user data on
 * each call, so they can be repeated whenever a value changes. The menu counts as open while
 * _watchSibling is set, which lasts from OnMenuClick to OnMenuClose. Opening turns swipes off and
 * closing turns them on again, so the two must stay paired.
 */
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content.Economy;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Home;

/// <content>The player's picture and win rate, and the menu.</content>
public sealed partial class HomeWindow
{
    private static readonly (ButtonRole Button, ScreenType Screen)[] MenuButtons =
    [
        (ButtonRole.Settings, ScreenType.Settings), (ButtonRole.Profile, ScreenType.UserProfile), (ButtonRole.Mail, ScreenType.MailList),
        (ButtonRole.Leaders, ScreenType.Leaders), (ButtonRole.Community, ScreenType.Community),
    ];

    private IDisposable? _watchSibling;

    private void UpdateAvatarView()
    {
        // Changes nothing until both the avatar and its frame are known. A change of either one
        // calls this method again.
        if (userInfo.Avatar.Value is { } avatar && userInfo.AvatarFrame.Value is { } frame)
        {
            Refs.FillUserAvatarView(avatar.Path, frame.Path);
        }
    }

    private void UpdateWinRate()
    {
        // The cast prevents integer division, and Max prevents a division by zero before the first
        // fight. 7 wins in 12 fights give 58.33, shown as 58%.
        var rate = (int)MathF.Round((float)userInfo.WinCount.Value / Math.Max(1, userInfo.FightsCount.Value) * 100f);
        // A rate that rounds to 0, such as 1 win in 300 fights, changes neither the state nor the
        // text.
        if (rate > 0)
        {
            SetState(StateRole.WinRate);
            SetText(TextRole.PlayerWinRate, $"{rate}%");
        }
    }

    private void UpdateNotification()
    {
        var (hasMail, hasAnswer) = (mail.HasNewMail.CurrentValue, support.HasNewAnsweredSupportTicket.Value);
        GetInnerRef(InnerRefRole.Notification)!.SetState(hasMail || hasAnswer ? StateRole.Notification : StateRole.Reset);
        ShowBadge(InnerRefRole.Mail, hasMail);
        ShowBadge(InnerRefRole.Settings, hasAnswer);

        void ShowBadge(InnerRefRole role, bool isShown) =>
            GetInnerRef(role)!.SetState(isShown ? StateRole.ShowNotificationBadge : StateRole.HideNotificationBadge);
    }

    /// <summary>Shows how many community pages give a reward that the player hasn't taken yet.</summary>
    private void UpdateCommunityView()
    {
        var language = BuiltinStorage.GetLanguageCode();
        // A community without an entry in CommunitiesStatuses isn't counted, nor is one whose
        // bonus has no money element.
        var paying = Storage.Communities.Values.Count(community =>
            community.Languages.Contains(language)
            && community.BonusId is { } bonus && bonus.Elements.Exists(static element => element.Data.Data is Bonus.BonusMoney)
            && userInfo.CommunitiesStatuses.TryGetValue(community.Id, out var status) && status != CommunityRewardStatus.Taken);
        var view = GetInnerRef(InnerRefRole.Community)!;
        view.SetText(TextRole.Count, paying);
        view.SetState(paying > 0 ? StateRole.ShowNotificationBadge : StateRole.HideNotificationBadge);
    }

    /// <summary>Opens the menu. While it is open, the home window is in front of all others.</summary>
    private void OnMenuClick()
    {
        if (ScreenType.SearchOpponent.IsTop())
        {
            return;
        }

        // If the menu is already open, overwriting the field would lose the reference by which
        // OnMenuClose ends the earlier subscription.
        _watchSibling?.Dispose();
        Stage.Dissolve.Begin();
        notice.End();
        Node.MoveToLast();
        _watchSibling = Streams.Subscribe(UiEvent.SiblingRestored, Node.MoveToLast);
        WhileOpened.Add(_watchSibling);
        gestures.SetSwipesActive(false);
        SetState(StateRole.ShowProfileMenu);
        SetState(StateRole.HideHint);
    }

    private void OnMenuClose()
    {
        // OnOpen also calls this method when no menu is open. The dissolve is left out then.
        if (_watchSibling != null)
        {
            Stage.Dissolve.Begin();
        }

        // End the subscription before RestoreSiblings is raised. Otherwise, a SiblingRestored
        // event that follows would move this window to the front again.
        _watchSibling?.Dispose();
        _watchSibling = null;
        SetState(StateRole.HideProfileMenu);
        gestures.SetSwipesActive(true);
        Streams.Raise(UiEvent.RestoreSiblings);
    }

    private void OnLeagueClick()
    {
        SetState(StateRole.HideHint);
        ScreenType.Leagues.Open();
    }
}
