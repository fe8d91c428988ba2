using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Core.Events;
using Kesh.Runtime;
using Kesh.Simulation;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;
using R3;

namespace Kesh.Client.Battle.Match.Fights;

/// <summary>
/// Sets up a fight from the latest squad that the room has delivered for each player, so that all clients use the same
/// squads. A squad that arrives later misses the fight. If a player sends no new squad, their previous one fights
/// again.
/// </summary>
public sealed class BattleUnitsController(
    BattleManager battleManager, MobsManager mobsManager, BattleContext battleContext, Teams teams, SharedState state, PlayerManager playerManager,
    OpponentAnimationManager opponentAnimationManager, BattleController battleController, FightContent content)
    : IInitializable, IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];

    // Round in which each unit first fought, by the unit's id. Messages don't contain this round, so every client keeps
    // its own list.
    private readonly Dictionary<int, int> _summonRounds = [];

    public void Initialize() => Streams.AddRange(
        _subscriptions,
        Streams.Subscribe<PlayerStartBattleData>(NetPlayerEvent.BattleStarted, OnBattleStarted),
        Streams.Subscribe(UiEvent.TeamsReady, OnTeamsReady),
        Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
        Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, OnRoundPreparationFinished),
        Streams.Subscribe(SyncEvent.BattleReset, ClearField));

    public void Dispose() => _subscriptions.Dispose();

    public void ClearField()
    {
        battleController.Clear();
        battleManager.Squad.Clear();
        battleManager.OpponentSquad.Clear();
        battleManager.BreakStationaryUnits.Clear();
        mobsManager.Mobs.Clear();
        _summonRounds.Clear();
    }

    private void OnBattleStarted(PlayerStartBattleData data)
    {
        mobsManager.Place(data.Mobs);
        if (teams.Self is not null)
        {
            ShowMobs();
        }
    }

    /// <summary>
    /// Shows the mobs if the battle has already started. If the game stood still meanwhile, a fight may be running,
    /// which contains them already.
    /// </summary>
    private void OnTeamsReady()
    {
        if (mobsManager.Mobs.Count > 0 && state.Phase is RoundPhase.None or RoundPhase.Preparing)
        {
            ShowMobs();
        }
    }

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        if (teams.IsSelf(data.PlayerId))
        {
            ShowMobs();
        }
    }

    /// <summary>Shows the mobs during the preparation, in a fight that never starts.</summary>
    private void ShowMobs() => battleController.Place(GetInput());

    private void OnRoundPreparationFinished()
    {
        var fight = battleController.Place(GetInput().With(battleManager.Players.Select(GetSquad)));
        state.Settle();
        var enemy = LogicUtils.Invert(teams.Self.Team);
        List<BattleUnit> units = [.. fight.Units];
        opponentAnimationManager.Calc(units.FindAll(unit => unit.Team == enemy));
        Streams.Raise(SyncEvent.BattleUnitsReady, units);
    }

    private FightInput GetInput()
    {
        var isBlue = teams.Self.Team == Team.Blue;
        var (own, other) = (playerManager.FullCastleHp.Value, playerManager.FullOpponentCastleHp.Value);
        return new FightInput
        {
            Content = content, Field = battleContext.Field, Seed = battleContext.RoomInfo.Seed, RoundIndex = state.RoundIndex,
            Mobs = [.. mobsManager.Mobs], LastSpawnedUnitId = battleContext.LastSpawnedUnitId,
            BlueCastleHp = isBlue ? own : other, RedCastleHp = isBlue ? other : own,
            Speed = battleContext.Speed, Abort = battleContext.Rules.Abort,
            ModifierTalents = [.. battleContext.Rules.GetModifierTalents(content)],
            Players = battleManager.Players.ConvertAll(player => new FightPlayer(player.PlayerId, player.RatingMax)),
        };
    }

    private PlayerSquad GetSquad(Player player) =>
        new(player.Team, player.CoopOrder, [.. (state.GetState(player)?.SquadInfo ?? []).Select(ToPlacedUnit)]);

    private PlacedUnit ToPlacedUnit(SquadUnitInfo info)
    {
        _summonRounds.TryAdd(info.UniqId, state.RoundIndex);
        return info.ToPlacedUnit(_summonRounds[info.UniqId]);
    }
}
