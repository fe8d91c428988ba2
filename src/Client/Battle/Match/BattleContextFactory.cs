using Kesh.Client.Battle.Match.Adventure;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match;

/// <summary>Creates the context of a battle for its mode.</summary>
public sealed class BattleContextFactory(
    AppContext appContext, UserInfo userInfo, Storage storage, Tweaks tweaks, BattleTimeManager timeManager, IRoomClient rooms)
{
    /// <summary>Returns null if the mode is unknown.</summary>
    public BattleContext? Create(FightMode fightMode, BattleContext.InitConf conf) => fightMode switch
    {
        FightMode.Duel or FightMode.Coop => new DuelBattleContext(conf, appContext, userInfo, storage, tweaks, timeManager, rooms),
        FightMode.Adventure => new AdventureBattleContext(conf, userInfo, storage, tweaks, timeManager, rooms),
        _ => null,
    };
}
