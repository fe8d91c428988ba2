using Kesh.Client.Battle.Match.Messages;
using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>Shows what a battle has brought, once the game server has booked it.</summary>
public interface IFightResultsManager
{
    /// <param name="fightMode">How it was fought.</param>
    /// <param name="data">How it ended.</param>
    /// <param name="reply">The server's.</param>
    /// <param name="finishEnd">Called when all was shown; tells whether the player goes on with his run.</param>
    void OnFinish(FightMode fightMode, PlayerBattleFinishData data, Amf reply, Action<bool, PlayerBattleFinishData> finishEnd);
}
