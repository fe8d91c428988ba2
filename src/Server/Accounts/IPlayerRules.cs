using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>The content's rules for players, as far as the game server itself needs them.</summary>
public interface IPlayerRules
{
    /// <summary>Returns the state of a new player.</summary>
    Amf Create(long uid, DateTimeOffset time);

    /// <summary>
    /// Updates the state for the time since the last call. Returns the result of a season that has ended since then.
    /// Returns null if none has ended, or if the player was below the season leagues.
    /// </summary>
    Amf? Refresh(Amf state, DateTimeOffset now);

    /// <summary>Called when the player has loaded the game, but not after a lost connection.</summary>
    /// <param name="isResultComing">
    /// Whether the game has saved commands that it will send next. Usually this is a battle's result, but it can also
    /// be only a step of the tutorial.
    /// </param>
    /// <returns>
    /// The rating that the player has just lost by leaving a duel, which may be 0; null if no defeat in a duel was
    /// counted.
    /// </returns>
    Amf? StartGame(Account account, bool isResultComing);
}
