using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// Lets a duel go on when a player leaves: a bot plays for him from exactly where he stopped, and if he was the master, this
/// client takes over.
/// </summary>
/// <remarks>
/// The bus may tell of a departure before the leaver's last messages. They must be heard first: a master may have ended the
/// round, or the battle, with them.
/// </remarks>
public sealed class DuelBotReplaceController(
    BattleContext battleContext, IGameController gameController, SharedState sharedState, BattleManager battleManager)
    : IInitializable, ITickable, IDisposable
{
    private readonly List<IDisposable> _subscriptions = [];
    private readonly List<string> _leavers = [];
    private bool _becomesMaster;
    private bool _isBattleFinished;

    public void Initialize()
    {
        if (battleContext.IsBotFight)
        {
            return;
        }

        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe<string>(ServerEvent.PlayerLeftRoom, _leavers.Add),
            Streams.Subscribe(ServerEvent.ClientBecomeMaster, () => _becomesMaster = true),
            Streams.Subscribe(UiEvent.TeamsReady, OnTeamsReady),
            Streams.Subscribe<PlayerStartBattleData>(
                NetPlayerEvent.BattleStarted, static _ => Log.Info("#pve# DuelBotReplaceController.OnBattleStarted")),
            Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => OnBattleFinished()));
    }

    public void Dispose() => _subscriptions.ForEach(static subscription => subscription.Dispose());

    public void Tick()
    {
        if ((_leavers.Count == 0 && !_becomesMaster) || !Streams.IsQueueEmpty())
        {
            return;
        }

        _leavers.ForEach(OnPlayerLeftRoom);
        _leavers.Clear();
        if (_becomesMaster)
        {
            _becomesMaster = false;
            OnClientBecomeMaster();
        }
    }

    private void OnBattleFinished()
    {
        Log.Info("#pve# DuelBotReplaceController.OnBattleFinished");
        _isBattleFinished = true;
    }

    /// <summary>Somebody may have announced himself and left while this scene was loading.</summary>
    private void OnTeamsReady()
    {
        var room = NetworkUtils.Client;
        _leavers.AddRange(
            from player in battleManager.Players
            where !player.IsBot && room.Players.All(other => other.UserId != player.PhotonUserId)
            select player.PhotonUserId);
        _becomesMaster |= room.IsMasterClient && !gameController.IsActivated;
    }

    private void OnPlayerLeftRoom(string userId)
    {
        if (battleManager.Players.Find(player => player.PhotonUserId == userId) is not { IsBot: false } leaver)
        {
            return;
        }

        leaver.IsBot = true;

        // Who follows a departed master takes over all bots at once.
        if (NetworkUtils.Client.IsMasterClient && gameController.IsActivated)
        {
            ActivateBot(leaver);
        }
    }

    /// <summary>Both leave a decided battle at once, so one of them may become the master of nothing.</summary>
    private void OnClientBecomeMaster()
    {
        if (_isBattleFinished)
        {
            return;
        }

        gameController.Activate(sharedState);
        battleManager.Players.FindAll(static player => player.IsBot).ForEach(ActivateBot);
    }

    private void ActivateBot(Player player)
    {
        battleContext.OnActivateBot();
        player.ActivateBot(sharedState.GetState(player)?.SquadInfo);
        if (sharedState.IsPreparation)
        {
            player.PerformBotLogic();
        }

        gameController.BotActivated();
        Streams.Raise(UiEvent.BotReplace, player);
    }
}
