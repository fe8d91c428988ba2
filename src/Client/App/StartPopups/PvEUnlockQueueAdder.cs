using Kesh.Client.Meta.Features.Adventure;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Events;

namespace Kesh.Client.App.StartPopups;

/// <summary>
/// Tells the player that they can play adventures now. This is checked when they come to the home screen and when they
/// get new cards.
/// </summary>
public sealed class PvEUnlockQueueAdder : IScreenQueueAdder, IDisposable
{
    private readonly ScreenQueueController _queue;
    private readonly PVEUnlockNotification _notification;
    private readonly IDisposable _subscription;

    public PvEUnlockQueueAdder(ScreenQueueController queue, PVEUnlockNotification notification, UserInfo userInfo)
    {
        (_queue, _notification) = (queue, notification);
        var known = userInfo.AvailCards.Count;
        _subscription = Streams.Subscribe(SyncEvent.CardsUpdated, () => _ = userInfo.AvailCards.Count > known && TryEnqueue());
    }

    public bool TryEnqueue()
    {
        if (!_notification.CanShow() || !ScreenType.PopupPVEUnlocked.Exists())
        {
            return false;
        }

        _queue.Add(ScreenType.PopupPVEUnlocked, condition: _notification.CanShow);
        return true;
    }

    public void Dispose() => _subscription.Dispose();
}
