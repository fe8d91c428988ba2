using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>Here others remain, so that the master can also change between players who both stay.</summary>
public sealed class CoopBotReplaceController(
    IGameController gameController, SharedState sharedState, BattleManager battleManager, Teams teams, IRoomClient rooms)
    : BotReplaceController(gameController, sharedState, battleManager, rooms)
{
    private readonly IGameController _gameController = gameController;
    private readonly BattleManager _battleManager = battleManager;
    private IDisposable? _masters;

    protected override bool IsNeeded => true;

    /// <summary>The master isn't active before all are there.</summary>
    protected override bool HasMissedMastership => false;

    /// <summary>Also for somebody who leaves before the battle has begun.</summary>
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

    /// <summary>Nobody waits for him any longer.</summary>
    protected override void OnReplacing(Player player) => teams.SetPlayerBattleReady(player.PlayerId);

    private void OnMasterSwitched(string userId)
    {
        if (userId != Rooms.LocalPlayer.UserId && _gameController.IsActivated)
        {
            _gameController.Deactivate();
            _battleManager.Players.FindAll(static player => player.IsBot).ForEach(static player => player.DeactivateBot());
        }
    }
}
