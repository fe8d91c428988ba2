using Kesh.Client.Battle.Match.Fights;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.User;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>Services that the game controllers of all modes use.</summary>
public sealed record GameControllerServices(
    Teams Teams,
    StatisticManager Stats,
    MobsManager MobsManager,
    SharedState State,
    BattleContext BattleContext,
    BattleManager BattleManager,
    PlayerManager PlayerManager,
    UserInfo UserInfo,
    OpponentAnimationManager OpponentAnimationManager,
    BattleController BattleController,
    BattleTimeManager Time,
    Round Round);
