namespace Kesh.Content;

/// <summary>What rules need to know about a player. Both the game and the server implement it.</summary>
public interface IPlayer
{
    /// <summary>The current league rating.</summary>
    int Rating { get; }

    /// <summary>
    /// The highest league rating so far. The end of a season can lower it to the rating at which the season leagues
    /// start.
    /// </summary>
    int RatingMax { get; }

    /// <summary>Index of the player's current tutorial phase.</summary>
    int TutorialPhaseIndex { get; }

    /// <summary>Returns how much the player has of the currency with this code.</summary>
    int GetMoney(int code);

    /// <summary>Returns the value of the counter with this code, or 0 if there is no such counter.</summary>
    int GetSkill(string code);

    /// <summary>Whether the player owns the card.</summary>
    bool HasCard(int cardId);

    /// <summary>Returns the value that is saved for the player under this key, or null if there is none.</summary>
    string? GetValue(string key);

    /// <summary>
    /// Saves a value for the player. The client's copy changes only after the server has accepted it.
    /// </summary>
    void SetValue(string key, string value);
}
