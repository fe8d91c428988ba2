namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// Leads a battle through its rounds. Every client has a game controller. Only that of the master, the client that
/// leads the battle, is activated and makes decisions.
/// </summary>
public interface IGameController
{
    bool IsActivated { get; }

    /// <param name="sharedState">State to continue from; null at the start of a battle.</param>
    void Activate(SharedState? sharedState);

    void Deactivate();

    /// <summary>Called when a bot replaces a player who has left.</summary>
    void BotActivated();
}
