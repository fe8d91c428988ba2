using Kesh.Client.Battle.Match.Adventure;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match;

/// <summary>Makes the context of a battle by the way it is fought.</summary>
public sealed class BattleContextFactory(
    AppContext appContext, UserInfo userInfo, Storage storage, Tweaks tweaks, BattleTimeManager timeManager, IRoomClient rooms)
{
    /// <summary>None for a way that isn't known.</summary>
    public BattleContext? Create(FightMode fightMode, BattleContext.InitConf conf) => fightMode switch
    {
        FightMode.Duel or FightMode.Coop => new DuelBattleContext(conf, appContext, userInfo, storage, tweaks, timeManager, rooms),
        FightMode.Adventure => new AdventureBattleContext(conf, userInfo, storage, tweaks, timeManager, rooms),
        _ => null,
    };
}
