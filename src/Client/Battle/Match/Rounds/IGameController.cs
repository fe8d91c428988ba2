namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>Leads a battle of one mode through its rounds. Every client has one; only the activated one, the master's, decides.</summary>
public interface IGameController
{
    bool IsActivated { get; }

    /// <param name="sharedState">Where to go on; none at a battle's start.</param>
    void Activate(SharedState? sharedState);

    void Deactivate();

    /// <summary>A bot plays on for somebody who left.</summary>
    void BotActivated();
}
