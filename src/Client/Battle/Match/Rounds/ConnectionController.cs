using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>Asks the master now and then whether it is there. While it doesn't answer, the fight waits for it.</summary>
public sealed class ConnectionController(Teams teams, Storage storage, BattleContext battleContext, FrameLoop loop)
    : IInitializable, ITickable, IDisposable
{
    private const float FadeSeconds = 0.5f;

    /// <summary>To one player within a second. Who asks more often must not make the master flood the room.</summary>
    private const int MostAnswers = 10;

    private readonly Dictionary<int, (double Since, int Count)> _answers = [];
    private readonly CompositeDisposable _disposable = [];
    private int _lastSentPingId;
    private int _lastAcceptedPingId;
    private bool _isActive;
    private double _lastSendTime;
    private float _untilPing;
    private bool _isOverdue;

    private IRoomClient Room => battleContext.Rooms;

    private float PingInterval => storage.GameSettings.MasterPingInterval;

    private bool IsFinished => battleContext.BattlePhase.Value == BattlePhase.BattleFinished;

    public void Initialize() => Streams.AddRange(
        _disposable,
        Streams.Subscribe(SyncEvent.BattleReset, OnBattleReset),
        Streams.Subscribe(UiEvent.TeamsReady, OnTeamsReady),
        Streams.Subscribe<BattleContext>(UiEvent.RestartOffline, _ => Stop()),
        Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => Stop()),
        Streams.Subscribe<PlayerPingAcceptData>(NetPlayerEvent.PingAccept, OnPingAccept),
        Streams.Subscribe<MasterPingData>(NetMasterEvent.MasterPing, OnMasterPing),
        battleContext.WaitingForMaster.Subscribe(OnWaitingForMasterValueChanged),
        battleContext.BattlePhase.Subscribe(static phase =>
        {
            if (phase == BattlePhase.BattleFinished && ScreenType.BattleUpdate.IsOpened())
            {
                ScreenType.BattleUpdate.Close();
            }
        }));

    public void Dispose() => _disposable.Dispose();

    public void Tick()
    {
        battleContext.PhotonRoundTripTime.ComputeAverage(Room.RoundTripTime / 1000f);
        if (!_isActive || IsFinished)
        {
            return;
        }

        // Each ping has until the next one.
        _untilPing -= loop.Clock.Delta;
        var isDue = _untilPing <= 0f;
        if (_lastAcceptedPingId >= _lastSentPingId)
        {
            _isOverdue = false;
            battleContext.WaitingForMaster.Value = false;
        }
        else if (!_isOverdue && (isDue || loop.Clock.RealTime - _lastSendTime > PingInterval))
        {
            _isOverdue = true;
            battleContext.WaitingForMaster.Value = true;
        }

        if (isDue)
        {
            _untilPing = PingInterval;
            AskMaster();
        }
    }

    private void AskMaster()
    {
        if (Room.IsMasterClient)
        {
            _lastAcceptedPingId = _lastSentPingId;
            battleContext.MasterRoundTripTime.ComputeAverage(0f);
            battleContext.WaitingForMaster.Value = false;
            return;
        }

        _lastSendTime = loop.Clock.RealTime;
        _lastSentPingId = teams.GetNextPingId(teams.Self);
        Streams.Raise(NetMasterEvent.MasterPing, MasterPingData.Create(teams.Self, _lastSentPingId));
    }

    private void OnTeamsReady()
    {
        _isActive = true;
        _untilPing = PingInterval;
    }

    private void Stop()
    {
        _isActive = _isOverdue = false;
        battleContext.WaitingForMaster.Value = false;
    }

    private void OnMasterPing(MasterPingData data)
    {
        var now = loop.Clock.RealTime;
        var (since, count) = _answers.GetValueOrDefault(data.PlayerId);
        (since, count) = now - since < 1.0 ? (since, count + 1) : (now, 1);
        _answers[data.PlayerId] = (since, count);
        if (count <= MostAnswers)
        {
            teams.GetPlayer(data.PlayerId)?.Send(PlayerPingAcceptData.Create(data.PingId));
        }
    }

    private void OnPingAccept(PlayerPingAcceptData data)
    {
        _lastAcceptedPingId = int.Max(_lastAcceptedPingId, data.PingId);
        if (_lastAcceptedPingId == _lastSentPingId)
        {
            battleContext.MasterRoundTripTime.ComputeAverage((float)(loop.Clock.RealTime - _lastSendTime));
        }
        else
        {
            Log.Info($"#logic# lost pings: {_lastSentPingId - _lastAcceptedPingId}");
        }
    }

    private void OnWaitingForMasterValueChanged(bool isWaiting)
    {
        Log.Info($"#logic# WaitingForMaster: {isWaiting}");
        if (isWaiting && !IsFinished && _isActive)
        {
            ScreenType.BattleUpdate.OpenWithCallback<Window>(ShowUntilAnswered);
        }
    }

    private void ShowUntilAnswered(Window? window)
    {
        if (window == null)
        {
            return;
        }

        _ = window.SetState(StateRole.FadeIn);
        battleContext.WaitingForMaster.Where(static isWaiting => !isWaiting).Take(1)
            .Subscribe(_ => FadeOut(window).Forget("#ui# Fading out")).AddTo(window.WhileEnabled);
    }

    private async Task FadeOut(Window window)
    {
        _ = window.SetState(StateRole.FadeOut);
        await Waits.WaitSeconds(FadeSeconds);
        if (!battleContext.WaitingForMaster.Value)
        {
            ScreenType.BattleUpdate.Close();
        }
    }

    private void OnBattleReset()
    {
        _lastSendTime = 0.0;
        _isActive = _isOverdue = false;
        _lastSentPingId = _lastAcceptedPingId = 0;
    }
}
