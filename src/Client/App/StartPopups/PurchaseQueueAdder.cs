using Kesh.Client.Platform.Payments;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.App.StartPopups;

/// <summary>What a purchase brought that was paid before the game was closed.</summary>
public sealed class PurchaseQueueAdder(PurchaseOutcome purchases) : IScreenQueueAdder
{
    public bool TryEnqueue() => purchases.TryEnqueueUnseen();
}
