using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Facts;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Core.Time;
using Kesh.Engine.Scenes;
using Kesh.Runtime;
using Kesh.Simulation.Field;
using R3;

namespace Kesh.Client.Battle.Match.Launch;

/// <summary>
/// Starts duels and co-op battles: it asks the server for opponents, or creates a room with bots, and enters the room.
/// After the battle, it leads the player home. If a battle was interrupted, it shows the reason.
/// </summary>
public sealed class MatchingController(
    DuelPhotonManager duelPhotonManager, CoopPhotonManager coopPhotonManager, OpponentSearch search,
    BattleContextFactory factory, Slot<BattleContext> battleContext, BotRooms botRooms, UserInfo userInfo, Storage storage,
    AppContext appContext, BattleSettings battleSettings, TutorialManager tutorialManager, SceneManager scenes, IRoomClient rooms,
    FrameClock clock)
    : IInitializable, IDisposable
{
    /// <summary>
    /// Time after a click on "Duel!" or "Co-op" during which a search that a reload has ended begins again, in seconds.
    /// Later the player may be away, and a duel would count as a defeat.
    /// </summary>
    private const double LongestInterruption = 20.0;

    private readonly CompositeDisposable _disposable = [];
    private readonly CancellationTokenSource _gone = new();
    private FightMode _fightMode;
    private IPhotonManager _photonManager = duelPhotonManager;
    private IDisposable? _phase;
    private bool _returnToBaseStarted;
    private bool _backgroundLimitReached;
    private int _disconnects;

    /// <summary>
    /// Real time of the latest click on "Duel!" or "Co-op", in seconds; negative infinity if it has led to a battle or
    /// the player has cancelled the search.
    /// </summary>
    private double _clicked = double.NegativeInfinity;

    /// <summary>Whether an offline battle is being loaded. Most requests for another battle are ignored then.</summary>
    private bool IsBattleLoading => rooms.OfflineMode && appContext.AppPhase.Value != AppPhase.Battle;

    public void Initialize() => Streams.AddRange(
        _disposable,
        Streams.Subscribe<FightMode>(UiEvent.FightButtonClick, OnFightButtonClick),
        Streams.Subscribe(UiEvent.StartEsrvMatchingClick, () => search.Start(_fightMode)),
        Streams.Subscribe(UiEvent.CancelEsrvMatchingClick, OnCancelEsrvMatchingClick),
        Streams.Subscribe<Amf>(SyncEvent.AppReset, _ => SearchAfterReload().Forget("#app# Searching again")),
        Streams.Subscribe<Amf>(SyncEvent.MatchingDuelSuccess, OnMatchingSuccess),
        Streams.Subscribe<Amf>(SyncEvent.MatchingCoopSuccess, OnMatchingSuccess),
        Streams.Subscribe<Amf>(SyncEvent.MatchingDuelError, _ => OnMatchingError()),
        Streams.Subscribe<Amf>(SyncEvent.MatchingCoopError, _ => OnMatchingError()),
        Streams.Subscribe<FightMode>(UiEvent.StartBotFight, OnStartBotFight),
        Streams.Subscribe<int>(UiEvent.StartDuelFightWithBotId, OnStartDuelBotFight),
        Streams.Subscribe<int>(UiEvent.StartCoopFightWithBotId, OnStartCoopBotFight),
        Streams.Subscribe<TutorialPhaseConf>(UiEvent.StartTutorialFight, OnStartTutorialFight),
        Streams.Subscribe<RoomInfoConfig>(SyncEvent.RunRoomInfoConf, OnRunRoomInfoConf),
        Streams.Subscribe<BattleContext>(UiEvent.RestartOffline, OnRestartOffline),
        Streams.Subscribe(UiEvent.FightModeReturnToBase, () => ReturnToBase().Forget("#app# Going home")),
        Streams.Subscribe(UiEvent.MatchingCancel, () => _photonManager.Stop().Forget("#photon# Leaving the room")),
        Streams.Subscribe(UiEvent.BattleBackgroundTimeLimitReached, () =>
        {
            _backgroundLimitReached = true;
            OnBattleError(BattleErrorType.BackgroundLimit);
        }),
        Streams.Subscribe(UiEvent.CollapseLimitReached, () => OnBattleError(BattleErrorType.CollapseLimit)),
        Streams.Subscribe(UiEvent.BattleUnhandledError, () => OnBattleError(BattleErrorType.Unknown)),
        Streams.Subscribe(UiEvent.CoopMatchingError, () => OnBattleError(BattleErrorType.CoopMatchingError)),
        Streams.Subscribe<DisconnectCause>(
            UiEvent.PhotonDisconnected, cause => OnPhotonDisconnected(cause).Forget("#photon# Telling of a lost connection")));

    public void Dispose()
    {
        _disposable.Dispose();
        _phase?.Dispose();
        _gone.Cancel();
    }

    private static ArgumentOutOfRangeException Unknown(FightMode mode) => new(nameof(mode), mode, null);

    private void SetFightMode(FightMode mode)
    {
        _returnToBaseStarted = false;
        _fightMode = mode;
        _photonManager = mode switch
        {
            FightMode.Duel => duelPhotonManager,
            FightMode.Coop => coopPhotonManager,
            _ => throw Unknown(mode),
        };
    }

    private void OnFightButtonClick(FightMode mode)
    {
        Streams.Raise(UiEvent.SaveUserPrefs);
        SetFightMode(mode);
        _clicked = clock.RealTime;
        if (tutorialManager.TryGetTutorialPhase(out var phase) && phase.PhaseType == PhaseType.Fight && phase.FightMode == mode)
        {
            Streams.Raise(UiEvent.StartTutorialFight, phase);
        }
        else
        {
            ScreenType.SearchOpponent.Open(mode);
        }
    }

    /// <summary>
    /// Called when the game is about to reload, for example because the server has new content. If this ends a search,
    /// clicks again for the player when they are back at home.
    /// </summary>
    private async Task SearchAfterReload()
    {
        if (!ScreenType.SearchOpponent.IsOpened())
        {
            return;
        }

        var clicked = _clicked;
        EndSearch();

        // The reload disposes this object and closes home. When home is open again, messages may cover it. If the
        // player then leaves home, they want to do something else first.
        await Waits.WaitForCondition(() => IsLate() || (_gone.IsCancellationRequested && !ScreenType.Home.IsOpened()));
        await Waits.WaitForCondition(() => IsLate() || ScreenType.Home.IsOpened());
        await Waits.WaitForCondition(() => IsLate() || ScreenType.Home.IsTop() || !ScreenType.Home.IsOpened());
        if (!IsLate() && ScreenType.Home.IsTop())
        {
            Streams.Raise(UiEvent.FightButtonClick, _fightMode);
        }

        bool IsLate() => clock.RealTime - clicked > LongestInterruption;
    }

    private void EndSearch()
    {
        search.End();
        _clicked = double.NegativeInfinity;
    }

    private void OnCancelEsrvMatchingClick()
    {
        EndSearch();
        GameCommandBase command = _fightMode == FightMode.Coop ? new MatchingCoopCancelCommand() : new MatchingDuelCancelCommand();
        command.OnSuccess = static _ => ScreenType.SearchOpponent.Close();

        // The server refuses to cancel the search if it has just found a battle. The game ignores that battle.
        command.OnError = static error =>
        {
            Log.Info($"#app# A match comes for somebody who wants none any more: {error}");
            ScreenType.SearchOpponent.Close();
        };
        command.Send();
    }

    private void OnMatchingSuccess(Amf data)
    {
        if (data == null || data.IsUndef())
        {
            return;
        }

        if (appContext.AppPhase.Value == AppPhase.Battle || IsBattleLoading)
        {
            NetworkUtils.Log("A match was found for somebody who fights already");
            return;
        }

        if (!search.IsRunning)
        {
            NetworkUtils.Log("A match was found for somebody who has given up the search");
            return;
        }

        // Read the room before any window changes, so that the player stays where they are if it is invalid.
        var room = MatchedRoom.Read(data, _fightMode, storage);
        search.TakeMatch();
        ScreenType.SearchOpponent.Close();
        ScreenType.LoadingSplashScreen.Open();
        _returnToBaseStarted = false;
        if (_fightMode == FightMode.Duel && room.Players.FindLast(static seat => seat.BotId >= 1) is { } bot)
        {
            // The opponent is a bot, so the duel is played offline.
            Streams.Raise(UiEvent.StartDuelFightWithBotId, bot.BotId);
            return;
        }

        SetBattleContext(null, room, isBotFight: false, botId: 0);
        Start(room, online: true);
    }

    private void OnMatchingError()
    {
        EndSearch();
        ScreenType.SearchOpponent.Close();
        Streams.Raise(UiEvent.ShowMatchingWarning);
    }

    private void OnStartBotFight(FightMode mode)
    {
        switch (mode)
        {
            case FightMode.Duel:
                OnStartDuelBotFight(0);
                break;
            case FightMode.Coop:
                OnStartCoopBotFight(0);
                break;
            default:
                throw Unknown(mode);
        }
    }

    private void OnStartDuelBotFight(int botId)
    {
        if (IsBattleLoading)
        {
            return;
        }

        // Look up the bot before any window opens, so that the player stays where they are if it doesn't exist.
        var bot = storage.Bots[botId > 0 ? botId : userInfo.BotId.Value];
        ScreenType.LoadingSplashScreen.Open();
        SetFightMode(FightMode.Duel);
        var room = EsrvRoomInfo.CreateForDuelWithBot(userInfo, bot);
        SetBattleContext(null, room, isBotFight: true, botId);
        Start(room, online: false);
    }

    private void OnStartCoopBotFight(int botId)
    {
        if (IsBattleLoading)
        {
            return;
        }

        var room = EsrvRoomInfo.CreateForCoopWithBot(userInfo, botRooms.GetCoopRoomBotsData(botId));
        ScreenType.LoadingSplashScreen.Open();
        SetFightMode(FightMode.Coop);
        SetBattleContext(null, room, isBotFight: true, botId);
        Start(room, online: false);
    }

    private void OnStartTutorialFight(TutorialPhaseConf phase)
    {
        if (IsBattleLoading)
        {
            return;
        }

        if (appContext.IsFirstLoading.Value)
        {
            ScreenType.MainLoadingSplashScreen.Open(1f);
        }
        else
        {
            ScreenType.LoadingSplashScreen.Open();
        }

        SetFightMode(phase.FightMode);
        var room = phase.FightMode == FightMode.Coop
            ? EsrvRoomInfo.CreateForCoopWithBot(userInfo, botRooms.GetCoopRoomBotsData(0))
            : EsrvRoomInfo.CreateForDuelWithBot(userInfo, storage.Bots[userInfo.BotId.Value]);
        SetBattleContext(phase, room, isBotFight: true, botId: 0);
        Start(room, online: false);
    }

    private void OnRunRoomInfoConf(RoomInfoConfig config)
    {
        // Copy the room's description, because battles modify it. The record must stay as it is.
        var room = config.RoomInfo.Clone();
        if (room.FindSeat(userInfo.Id.Value) is not { BotId: 0 })
        {
            Log.Error($"#app# The room {config.Id} has no seat for player {userInfo.Id.Value}");
            return;
        }

        SetFightMode(room.FightMode);
        SetBattleContext(null, room, isBotFight: false, botId: 0);
        Start(room, online: true);
    }

    private void OnRestartOffline(BattleContext context)
    {
        context.RoomInfo.IsRestart = true;
        _photonManager.StartOffline(context.RoomInfo);
    }

    private void SetBattleContext(TutorialPhaseConf? tutorialPhase, EsrvRoomInfo room, bool isBotFight, int botId)
    {
        EndSearch();
        var field = battleSettings.GetFightModeInfo(room.FightMode);
        var conf = new BattleContext.InitConf(
            room, storage.FindLeagueByRating(userInfo.RatingMax.Value)!, new FieldGeometry(field.Rows, field.Cols, field.FieldScale))
        {
            TutorialPhase = tutorialPhase, IsBotFight = isBotFight, Bot = FindBot(botId),
        };
        var context = factory.Create(room.FightMode, conf) ?? throw Unknown(room.FightMode);

        // Leave the room when the battle is decided, because the result goes to the game server and not to the room.
        _phase?.Dispose();
        _phase = context.BattlePhase.Where(static phase => phase == BattlePhase.BattleFinished).Take(1)
            .Subscribe(_ => _photonManager.Stop().Forget("#photon# Leaving the room"));
        battleContext.Value = context;
        NetworkUtils.Log($"RoomInfo = {UpdateRoomInfoData.Create(room)}");
    }

    private Bot? FindBot(int botId) => botId > 0
        ? storage.Bots[botId]
        : storage.Bots.GetValueOrDefault(userInfo.BotId.Value) ?? storage.GameSettings.DefaultBot;

    private void Start(EsrvRoomInfo room, bool online) => StartAfterRegionPinging(room, online).Forget("#photon# Entering a room");

    private async Task StartAfterRegionPinging(EsrvRoomInfo room, bool online)
    {
        if (appContext.IsRegionPinging.Value)
        {
            await Waits.WaitForCondition(() => !appContext.IsRegionPinging.Value, _gone.Token);
            await Waits.WaitOneFrame(_gone.Token);
            await Waits.WaitForEndOfFrame(_gone.Token);
            if (battleContext.Value?.RoomInfo != room)
            {
                // The player has asked for another battle meanwhile.
                return;
            }
        }

        if (online)
        {
            _photonManager.StartOnline(room);
        }
        else
        {
            _photonManager.StartOffline(room);
        }
    }

    private async Task ReturnToBase()
    {
        if (_returnToBaseStarted)
        {
            return;
        }

        _returnToBaseStarted = true;
        ScreenType.LoadingSplashScreen.Open();
        await _photonManager.Stop();
        await Waits.WaitOneFrame(_gone.Token);
        _returnToBaseStarted = false;
        if (scenes.Active == SceneNames.CoreGameplay)
        {
            Streams.Raise(UiEvent.LoadBase);
        }
        else if (appContext.AppPhase.Value == AppPhase.Base)
        {
            // The player is already at home, because they were sent there twice or because their battle never started.
            ScreenType.LoadingSplashScreen.Close();
        }
    }

    private void OnBattleError(BattleErrorType type)
    {
        Streams.Raise(UiEvent.FightModeReturnToBase);
        if (appContext.AppPhase.Value == AppPhase.Base)
        {
            ScreenType.LoadingSplashScreen.Close();
        }

        if (_backgroundLimitReached)
        {
            _backgroundLimitReached = false;
            type = BattleErrorType.BackgroundLimit;
        }

        Streams.Raise(UiEvent.EnqueueBattleError, type);
    }

    /// <summary>
    /// Leads the player home and reports an error when the connection is lost. If several losses are reported within a
    /// frame, only the last report counts.
    /// </summary>
    private async Task OnPhotonDisconnected(DisconnectCause cause)
    {
        if (cause is DisconnectCause.None or DisconnectCause.ByClientLogic)
        {
            return;
        }

        var count = ++_disconnects;
        await Waits.WaitOneFrame(_gone.Token);
        await Waits.WaitForEndOfFrame(_gone.Token);
        if (count == _disconnects)
        {
            OnBattleError(cause switch
            {
                DisconnectCause.ServerTimeout when _backgroundLimitReached => BattleErrorType.BackgroundLimit,
                DisconnectCause.Exception or DisconnectCause.ClientTimeout => BattleErrorType.ConnectionError,
                _ => BattleErrorType.Unknown,
            });
        }
    }
}
