/*
 * Binds one letter to one row. The title is set once, changes of the letter's opened and earned
 * flags choose the row's states, and a call every second refreshes the time left through
 * MailCountdown. The subscriptions are combined into one, so that disposing this object ends them
 * together.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Time;
using R3;

namespace Kesh.Client.Meta.Features.Mail;

/// <summary>Shows a letter in a row of the list. Keeps the row up to date until this object is disposed.</summary>
public sealed class MailListCellView : IDisposable
{
    private readonly IDisposable _subscription;

    public MailListCellView(ReferenceView refs, MailInfo data, Storage storage, ServerTime serverTime)
    {
        refs.SetText(TextRole.MessageItemTitle, storage.Mailings.GetValueOrDefault(data.MailProtoId)?.Title);
        var countdown = new MailCountdown(refs, data, serverTime);
        // Each flag delivers its current value as soon as it is subscribed to, so the row gets its
        // first states here without a separate call.
        _subscription = Disposable.Combine(
            data.IsOpened.Subscribe(_ => UpdateOpenedState()),
            data.IsEarned.Subscribe(_ => UpdateOpenedState()),
            refs.EverySecond(() => countdown.Update(canBeRed: data.NeedsAttention)));

        void UpdateOpenedState()
        {
            var hasGift = data.BonusList.Count > 0;
            refs.SetState(data.NeedsAttention ? StateRole.MessageNew : StateRole.MessageRead);
            refs.SetState(data.NeedsAttention ? StateRole.ShowNotificationBadge : StateRole.HideNotificationBadge);
            // A new letter without rewards gives (true, false) and shows a closed envelope.
            refs.SetState((data.NeedsAttention, hasGift) switch
            {
                (true, true) => StateRole.MessageGiftClosed,
                (true, false) => StateRole.MessageEnvelopeClosed,
                (false, true) => StateRole.MessageGiftOpened,
                (false, false) => StateRole.MessageEnvelopeOpened,
            });
        }
    }

    public void Dispose() => _subscription.Dispose();
}
