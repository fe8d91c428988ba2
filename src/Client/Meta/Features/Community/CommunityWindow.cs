/*
 * Lists the communities that support the player's language and leads each through its reward. For
 * a new community with a money bonus, the first click reports the visit and opens the page, the
 * next one collects the reward, and later clicks only open the page. Statuses live in UserInfo,
 * and SetStatus announces each change by an event that redraws the list while the window is open.
 * Replies may arrive after closing, so the handlers update the status regardless of the window.
 */
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Platform;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Content.App;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Engine.Scenes;
using Kesh.Net.Commands;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.Community;

/// <summary>Links to the game's communities. The first visit to a page can give a reward.</summary>
[UiScreen(ScreenType.Community)]
public sealed class CommunityWindow(UserInfo userInfo, IAppLinks links) : Window
{
    /// <summary>
    /// Communities for which a request is running. A second click must not send another one, even if the window was
    /// closed and opened again in the meantime.
    /// </summary>
    private readonly HashSet<int> _asked = [];

    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel, ButtonRole.Overlay, ButtonRole.Ok);
        WhileOpened.Add(Streams.Subscribe(SyncEvent.CommunityStatusesUpdated, UpdateView));
        UpdateView();
    }

    /// <summary>
    /// Only the first money bonus counts. A community without a bonus, or with other kinds only,
    /// gives null and is treated as having no reward.
    /// </summary>
    private static Bonus.BonusMoney? GetMoney(Communities community) =>
        community.BonusId?.Elements.Select(static element => element.Data.Data).OfType<Bonus.BonusMoney>().FirstOrDefault();

    private CommunityRewardStatus GetStatus(Communities community) => userInfo.CommunitiesStatuses.GetValueOrDefault(community.Id);

    /// <summary>
    /// A new community without money looks collected, because a click on it just opens the page.
    /// OnButtonClick repeats this condition, so change both together.
    /// </summary>
    private StateRole GetStateByStatus(Communities community) => GetStatus(community) switch
    {
        CommunityRewardStatus.Ready => StateRole.Collectable,
        CommunityRewardStatus.New when GetMoney(community) != null => StateRole.New,
        _ => StateRole.Collected,
    };

    private void UpdateView()
    {
        var language = BuiltinStorage.GetLanguageCode();
        var offered = Storage.Communities.Values.Where(community => community.Languages.Contains(language));
        GetContainer(ContainerRole.Items)!.FillWithItems(offered, (view, community) =>
        {
            view.SetState(GetStateByStatus(community));
            view.SetImage(ImageRole.Icon, community.IconPath);
            view.SetText(TextRole.Title, community.Phrase?.Title);
            // Without a money bonus, or if the bonus has no money type, the row gets no amount,
            // picture or info button here.
            if (GetMoney(community) is { MoneyType: { } type } money)
            {
                view.SetAmount(TextRole.MoneyCount, money.Money);
                view.SetImage(ImageRole.Money, type.IconPile);
                view.OnClick(ButtonRole.MoneyInfo, () => MoneyInfoHelper.ShowMoneyInfo(view, type));
            }

            view.OnClick(ButtonRole.Select, () => OnButtonClick(community, view));
        });
    }

    private void OnButtonClick(Communities community, ReferenceView view)
    {
        var status = GetStatus(community);
        if (status == CommunityRewardStatus.Taken || (status == CommunityRewardStatus.New && GetMoney(community) == null))
        {
            OpenLinkWithMemoryRelease(community);
        }
        else if (_asked.Add(community.Id))
        {
            CommandBase command = status == CommunityRewardStatus.Ready
                ? new GetCommunityRewardCommand(community.Id) { OnSuccess = reply => OnGetReward(reply, community.Id, view) }
                : new VisitCommunityCommand(community.Id) { OnSuccess = _ => OnVisitCommunity(community) };
            // Both commands share this handler. It leaves the status alone, so the next click
            // repeats the same step.
            command.OnError = error =>
            {
                Log.Error(error);
                _asked.Remove(community.Id);
            };
            command.Send();
        }
    }

    /// <summary>Frees memory before it opens the page, because the player leaves the game for a while.</summary>
    private void OpenLinkWithMemoryRelease(Communities community)
    {
        SceneManager.Release();
        community.OpenCommunityPage(links);
    }

    private void OnVisitCommunity(Communities community)
    {
        _asked.Remove(community.Id);
        OpenLinkWithMemoryRelease(community);
        // The reward becomes collectable only after the server has accepted the visit. The event
        // raised here redraws the row, and the next click then asks for the reward.
        SetStatus(community.Id, CommunityRewardStatus.Ready);
    }

    private void OnGetReward(Amf reply, int id, ReferenceView view)
    {
        _asked.Remove(id);
        // The rewards are booked even if the window has been closed meanwhile. Only the animation
        // below needs it open.
        var bonuses = userInfo.TakeRewards(reply);
        SetStatus(id, CommunityRewardStatus.Taken);
        if (IsOpened)
        {
            view.RunEmitter(bonuses.Select(static bonus => bonus.DataAs<Bonus.BonusMoney>()).FirstOrDefault(static money => money != null));
        }
    }

    private void SetStatus(int id, CommunityRewardStatus status)
    {
        // Store the status before raising the event, because UpdateView reads it from UserInfo.
        userInfo.CommunitiesStatuses[id] = status;
        Streams.Raise(SyncEvent.CommunityStatusesUpdated);
    }
}
