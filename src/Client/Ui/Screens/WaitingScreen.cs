using Kesh.Net.Connection;

namespace Kesh.Client.Ui.Screens;

/// <summary>Covers the game while it waits for the server.</summary>
public sealed class WaitingScreen : IWaitingScreen
{
    public void Open() => ScreenType.Waiting.Open(unique: true);

    public void Close() => ScreenType.Waiting.Close();
}
