using Kesh.Client.Battle.Match.Messages;
using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>Shows a battle's result and rewards once the server has recorded them.</summary>
public interface IFightResultsManager
{
    /// <param name="reply">Reply of the server to the battle's result.</param>
    /// <param name="finishEnd">
    /// Called when everything has been shown. The first argument tells whether the player continues their adventure
    /// run. Other battles ignore it.
    /// </param>
    void OnFinish(FightMode fightMode, PlayerBattleFinishData data, Amf reply, Action<bool, PlayerBattleFinishData> finishEnd);
}
