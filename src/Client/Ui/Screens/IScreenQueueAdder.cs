namespace Kesh.Client.Ui.Screens;

/// <summary>Decides when one kind of popup is due.</summary>
public interface IScreenQueueAdder
{
    /// <summary>
    /// Called when the home scene opens, for example after a battle. Queues the popup if it is due. Returns true if the
    /// tutorial must wait for the popup.
    /// </summary>
    bool TryEnqueue();
}
