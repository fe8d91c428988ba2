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

    /// <summary>
    /// Called for each bot that this client starts because a player has left or because this client has become the
    /// master.
    /// </summary>
    void BotActivated();
}
