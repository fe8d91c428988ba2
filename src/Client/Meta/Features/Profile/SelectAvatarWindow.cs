/*
 * Supplies the avatar side of BaseSelectWindow, which holds all the behaviour. The members must
 * agree with each other: the base looks up the ids from GetAllItems in ExpireDates, and sends the
 * id of the item that it wrote to UserItem.
 */
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;
using R3;

namespace Kesh.Client.Meta.Features.Profile;

/// <summary>Lets players choose their avatar.</summary>
[UiScreen(ScreenType.SelectAvatar)]
public sealed class SelectAvatarWindow(UserInfo userInfo, ServerTime serverTime) : BaseSelectWindow(userInfo, serverTime)
{
    protected override string InfoPhrase => "PopupSelectAvatarGetFirst";

    protected override ReactiveProperty<IAvatarPart?> UserItem => UserInfo.Avatar;

    protected override ReactiveProperty<IAvatarPart?> LastUserItem => UserInfo.LastAvatar;

    protected override Dictionary<int, DateTime> ExpireDates => UserInfo.AvailableAvatarsExpireDates;

    protected override SyncEvent UpdateEvent => SyncEvent.AvailableAvatarsUpdated;

    /// <summary>
    /// False makes the base vary the avatar in the preview and keep the player's frame.
    /// </summary>
    protected override bool ShowsFrames => false;

    protected override IEnumerable<IAvatarPart> GetAllItems() => Storage.Avatars.Values;

    protected override void SendCommand(int id) => new SetAvatarCommand(id).Send();
}
