using Kesh.Client.Platform.Tolv;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Platform.Support;

/// <summary>Knows whether the support team has answered the player.</summary>
public sealed class SupportManager : ITOLVHaldenSupportDelegate
{
    private readonly TOLVHaldenSupport _support = TOLVHaldenSupport.getInstance();

    public SupportManager() => _support.Delegate = this;

    /// <summary>Whether there is a new answer. It is reset when the support dialog closes.</summary>
    public ReactiveProperty<bool> HasNewAnsweredSupportTicket { get; } = new(false);

    public void CheckNewTickets() => _support.checkTickets();

    void ITOLVHaldenSupportDelegate.onHaldenSupportNewTickets() => HasNewAnsweredSupportTicket.Value = true;

    void ITOLVHaldenSupportDelegate.onHaldenSupportDialogClosed() => HasNewAnsweredSupportTicket.Value = false;

    void ITOLVHaldenSupportDelegate.onHaldenSupportTicketsError(string text) => Log.Error(text);

    void ITOLVHaldenSupportDelegate.onHaldenSupportError(string text)
    {
        // There is nothing to do, because the simulated phone never reports this.
    }
}
