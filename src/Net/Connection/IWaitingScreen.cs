namespace Kesh.Net.Connection;

/// <summary>The screen that covers the game while it waits for the server.</summary>
public interface IWaitingScreen
{
    /// <summary>Does nothing if it is open.</summary>
    void Open();

    void Close();
}
