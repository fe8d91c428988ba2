using Kesh.Client.Platform.Tolv;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Platform.Support;

/// <summary>Knows whether somebody has answered the player's questions.</summary>
public sealed class SupportManager : ITOLVHaldenSupportDelegate
{
    private readonly TOLVHaldenSupport _support = TOLVHaldenSupport.getInstance();

    public SupportManager() => _support.Delegate = this;

    /// <summary>Until the player has looked.</summary>
    public ReactiveProperty<bool> HasNewAnsweredSupportTicket { get; } = new(false);

    public void CheckNewTickets() => _support.checkTickets();

    void ITOLVHaldenSupportDelegate.onHaldenSupportNewTickets() => HasNewAnsweredSupportTicket.Value = true;

    void ITOLVHaldenSupportDelegate.onHaldenSupportDialogClosed() => HasNewAnsweredSupportTicket.Value = false;

    void ITOLVHaldenSupportDelegate.onHaldenSupportTicketsError(string text) => Log.Error(text);

    void ITOLVHaldenSupportDelegate.onHaldenSupportError(string text)
    {
        // The dialog itself has told the player.
    }
}
