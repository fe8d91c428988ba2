namespace Kesh.Client.Ui.Screens;

/// <summary>Decides when one kind of popup is due.</summary>
public interface IScreenQueueAdder
{
    /// <summary>
    /// Queues the popup if it is due, for example when the home scene opens. Returns true if the tutorial must wait for
    /// the popup.
    /// </summary>
    bool TryEnqueue();
}
