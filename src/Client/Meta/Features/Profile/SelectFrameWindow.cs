/*
 * Supplies the frame side of BaseSelectWindow, which sorts, draws and confirms the choice. Items,
 * expiry dates and command must all concern frames, because the base uses an item's id both to
 * check whether it is owned and to send the choice.
 */
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;
using R3;

namespace Kesh.Client.Meta.Features.Profile;

/// <summary>Lets players choose the frame of their avatar.</summary>
[UiScreen(ScreenType.SelectFrame)]
public sealed class SelectFrameWindow(UserInfo userInfo, ServerTime serverTime) : BaseSelectWindow(userInfo, serverTime)
{
    protected override string InfoPhrase => "PopupSelectFrameGetFirst";

    protected override ReactiveProperty<IAvatarPart?> UserItem => UserInfo.AvatarFrame;

    protected override ReactiveProperty<IAvatarPart?> LastUserItem => UserInfo.LastAvatarFrame;

    protected override Dictionary<int, DateTime> ExpireDates => UserInfo.AvailableAvatarsFramesExpireDates;

    protected override SyncEvent UpdateEvent => SyncEvent.AvailableAvatarsFramesUpdated;

    /// <summary>
    /// True makes the base draw the frames around the player's current avatar.
    /// </summary>
    protected override bool ShowsFrames => true;

    protected override IEnumerable<IAvatarPart> GetAllItems() => Storage.AvatarFrames.Values;

    protected override void SendCommand(int id) => new SetAvatarFrameCommand(id).Send();
}
