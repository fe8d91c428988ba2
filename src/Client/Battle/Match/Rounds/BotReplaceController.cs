using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Core.Text;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// Lets the battle continue when a player leaves: a bot takes over where the player stopped. If the player was the
/// master and this client becomes the new one, it also takes over the battle.
/// </summary>
/// <remarks>
/// A departure is handled only after all messages that have already arrived. The last messages of a master may have
/// ended the round or the battle.
/// </remarks>
public abstract class BotReplaceController(IGameController gameController, SharedState sharedState, BattleManager battleManager,
    Teams teams, IRoomClient rooms, Storage storage)
    : IInitializable, ITickable, IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly List<string> _leavers = [];
    private bool _becomesMaster;

    protected IRoomClient Rooms => rooms;

    protected Teams Teams => teams;

    /// <summary>Whether to watch for players who leave.</summary>
    protected abstract bool IsNeeded { get; }

    /// <summary>Whether this client is the master but hasn't taken over the battle yet.</summary>
    protected virtual bool HasMissedMastership => rooms.IsMasterClient && !gameController.IsActivated;

    /// <summary>
    /// Whether this client starts a bot as soon as a player leaves. A client that is just becoming the master waits,
    /// because it starts all bots when it takes over the battle.
    /// </summary>
    protected virtual bool PlaysBots => rooms.IsMasterClient && gameController.IsActivated;

    /// <summary>
    /// Whether this client, as the master, has just ended the battle, but its own message about that hasn't come back
    /// from the room yet.
    /// </summary>
    private bool IsEnding => HasMissedMastership && !_becomesMaster;

    public virtual void Initialize()
    {
        if (!IsNeeded)
        {
            return;
        }

        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe<string>(ServerEvent.PlayerLeftRoom, _leavers.Add),
            Streams.Subscribe(ServerEvent.ClientBecomeMaster, () => _becomesMaster = true),
            Streams.Subscribe(UiEvent.TeamsReady, OnTeamsReady),
            Streams.Subscribe<PlayerStartBattleData>(
                NetPlayerEvent.BattleStarted, _ => Log.Info($"#pve# {GetType().Name}.OnBattleStarted")),
            Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => Log.Info($"#pve# {GetType().Name}.OnBattleFinished")));
    }

    public virtual void Dispose() => _subscriptions.Dispose();

    public void Tick()
    {
        if ((_leavers.Count == 0 && !_becomesMaster) || !Streams.IsQueueEmpty())
        {
            return;
        }

        if (teams.Self == null)
        {
            // Some players are still loading the battle. OnTeamsReady looks for leavers when all seats are known. A new
            // master needn't take over a battle that hasn't begun, because it starts the battle itself.
            _leavers.Clear();
            _becomesMaster = false;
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

    /// <param name="state">Last known state of the bot's seat; null if it isn't known.</param>
    protected abstract bool ActsAtOnce(SharedPlayerStateInfo? state);

    protected virtual void OnReplacing(Player player)
    {
    }

    protected virtual void OnReplaced(Player player)
    {
    }

    /// <summary>
    /// Catches up on what happened before the teams were ready: players may have left, and this client may have become
    /// the master.
    /// </summary>
    private void OnTeamsReady()
    {
        _leavers.AddRange(
            from player in battleManager.Players
            where !player.IsBot && rooms.Players.All(other => other.UserId != player.PhotonUserId)
            select player.PhotonUserId);
        _becomesMaster |= HasMissedMastership;
    }

    private void OnPlayerLeftRoom(string userId)
    {
        if (battleManager.Players.Find(player => player.PhotonUserId == userId) is not { IsBot: false } leaver)
        {
            return;
        }

        leaver.IsBot = true;
        if (!sharedState.IsOver && !IsEnding)
        {
            Streams.Raise(UiEvent.ShowNotification, leaver == teams.Teammate
                ? storage.GetPhrase("Battle_partner_left")
                : storage.GetPhrase("Battle_opponent_left").F(PlayerText.Literal(leaver.Nick)));
        }

        if (PlaysBots)
        {
            ActivateBot(leaver);
        }
    }

    /// <summary>
    /// Takes over the battle unless it is over. While the players leave after a battle, this client may still become
    /// the master.
    /// </summary>
    private void OnClientBecomeMaster()
    {
        if (sharedState.IsOver)
        {
            return;
        }

        gameController.Activate(sharedState);
        battleManager.Players.FindAll(static player => player.IsBot).ForEach(ActivateBot);
    }

    private void ActivateBot(Player player)
    {
        var state = sharedState.GetState(player);
        OnReplacing(player);

        // The bot gets a copy of the list, because it adds its units there.
        player.ActivateBot(state?.SquadInfo.ToList());
        if (sharedState.IsPreparation && ActsAtOnce(state))
        {
            // The fight must wait for the bot now, even if the player had already reported that they were ready.
            player.IsReadyForFight = false;
            player.PerformBotLogic();
        }

        gameController.BotActivated();
        OnReplaced(player);
    }
}
