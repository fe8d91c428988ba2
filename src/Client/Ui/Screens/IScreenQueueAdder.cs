namespace Kesh.Client.Ui.Screens;

/// <summary>Knows when one kind of popup is due.</summary>
public interface IScreenQueueAdder
{
    /// <summary>The player has come home: queues the popup if it is due, and tells whether it was.</summary>
    bool TryEnqueue();
}
