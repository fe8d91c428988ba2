namespace Kesh.Content;

/// <summary>
/// What rules ask about a player. The client's player model and the server's account both answer it.
/// </summary>
public interface IPlayer
{
    /// <summary>The current league rating.</summary>
    int Rating { get; }

    /// <summary>The highest league rating so far.</summary>
    int RatingMax { get; }

    /// <summary>The player's place in the list of tutorial phases.</summary>
    int TutorialPhaseIndex { get; }

    /// <summary>How much the player holds of the currency with this code.</summary>
    int GetMoney(int code);

    /// <summary>The counter with this code; one that the player doesn't have is 0.</summary>
    int GetSkill(string code);

    /// <summary>Whether the player owns the card.</summary>
    bool HasCard(int cardId);

    /// <summary>A note that the game has left about itself with the player; null when there is none.</summary>
    string? GetValue(string key);

    /// <summary>Leaves a note. The client's copy changes once the server has it.</summary>
    void SetValue(string key, string value);
}
