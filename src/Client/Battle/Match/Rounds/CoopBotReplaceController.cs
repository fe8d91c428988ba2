using Kesh.Client.Battle.Match.Players;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// Replaces players who leave a co-op battle. Only the master runs the bots. If another client becomes the master, this
/// client stops its own bots.
/// </summary>
public sealed class CoopBotReplaceController(
    IGameController gameController, SharedState sharedState, BattleManager battleManager, Teams teams, IRoomClient rooms,
    Storage storage)
    : BotReplaceController(gameController, sharedState, battleManager, teams, rooms, storage)
{
    private readonly IGameController _gameController = gameController;
    private readonly BattleManager _battleManager = battleManager;
    private IDisposable? _masters;

    protected override bool IsNeeded => true;

    /// <summary>
    /// Always false. In a co-op battle, it is normal that the master hasn't taken over yet, because it usually does so
    /// only when all players are ready.
    /// </summary>
    protected override bool HasMissedMastership => false;

    /// <summary>
    /// Whether this client starts bots. In co-op battles, the master also does so before the battle has started, so
    /// that the others don't wait for a player who has left.
    /// </summary>
    protected override bool PlaysBots => Rooms.IsMasterClient;

    public override void Initialize()
    {
        base.Initialize();
        _masters = Streams.Subscribe<string>(ServerEvent.MasterSwitched, OnMasterSwitched);
    }

    public override void Dispose()
    {
        _masters?.Dispose();
        base.Dispose();
    }

    protected override bool ActsAtOnce(SharedPlayerStateInfo? state) => state is { IsPicked: true };

    /// <summary>Marks the player as ready for the battle, so that the others don't wait for them.</summary>
    protected override void OnReplacing(Player player) => Teams.SetPlayerBattleReady(player.PlayerId);

    private void OnMasterSwitched(string userId)
    {
        if (userId != Rooms.LocalPlayer.UserId && _gameController.IsActivated)
        {
            _gameController.Deactivate();
            _battleManager.Players.FindAll(static player => player.IsBot).ForEach(static player => player.DeactivateBot());
        }
    }
}
