namespace Kesh.Net.Connection;

/// <summary>The screen that covers the game while it waits for the server.</summary>
public interface IWaitingScreen
{
    /// <summary>Opens the screen. Does nothing if it is already open.</summary>
    void Open();

    void Close();
}
