using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>What the content says about players, as far as the server itself must know it.</summary>
public interface IPlayerRules
{
    /// <summary>The state of a new player.</summary>
    Amf Create(long uid, DateTimeOffset time);

    /// <summary>Books what the time since the last command brought; tells how a season ended, if one did.</summary>
    Amf? Refresh(Amf state, DateTimeOffset now);

    /// <summary>The player has started the game, which is more than a lost connection's return.</summary>
    /// <param name="account">The player's.</param>
    /// <param name="isResultComing">The game has kept a result that the server doesn't know yet.</param>
    /// <returns>What a duel has cost that the player left by it; null if there was none.</returns>
    Amf? StartGame(Account account, bool isResultComing);
}
