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

/// <summary>Pings the master regularly. While the master doesn't answer, the fight is paused.</summary>
public sealed class ConnectionController(Teams teams, Storage storage, BattleContext battleContext, FrameLoop loop)
    : IInitializable, ITickable, IDisposable
{
    private const float FadeSeconds = 0.5f;

    /// <summary>
    /// Time without any answer after which the master counts as silent, in seconds. On a slow line, answers may take
    /// longer than the interval between pings.
    /// </summary>
    private const double LongestSilence = 3.0;

    /// <summary>
    /// Maximum number of pings per second that the master answers for one player. Otherwise, a player could make it
    /// flood the room.
    /// </summary>
    private const int MaxAnswers = 10;

    private readonly Dictionary<int, (double Since, int Count)> _answers = [];
    private readonly CompositeDisposable _disposable = [];

    /// <summary>Pings that haven't been answered yet, the oldest first.</summary>
    private readonly Queue<(int Id, double SentAt)> _pings = [];
    private bool _isActive;
    private float _untilPing;

    /// <summary>
    /// Real time from which the master's silence is counted, in seconds. This is the time of its latest answer or of
    /// the oldest unanswered ping, whichever is later.
    /// </summary>
    private double _silentSince;

    private IRoomClient Room => battleContext.Rooms;

    private float PingInterval => storage.GameSettings.MasterPingInterval;

    private bool IsFinished => battleContext.BattlePhase.Value == BattlePhase.BattleFinished;

    public void Initialize() => Streams.AddRange(
        _disposable,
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

        _untilPing -= loop.Clock.Delta;
        if (_untilPing <= 0f)
        {
            _untilPing = PingInterval;
            AskMaster();
        }

        battleContext.WaitingForMaster.Value = !Room.IsMasterClient && _pings.Count > 0 && loop.Clock.RealTime - _silentSince > LongestSilence;
    }

    private void AskMaster()
    {
        if (Room.IsMasterClient)
        {
            _pings.Clear();
            battleContext.MasterRoundTripTime.ComputeAverage(0f);
            return;
        }

        var now = loop.Clock.RealTime;
        _silentSince = _pings.Count > 0 ? _silentSince : now;
        var id = teams.GetNextPingId(teams.Self);
        _pings.Enqueue((id, now));
        Streams.Raise(NetMasterEvent.MasterPing, MasterPingData.Create(teams.Self, id));
    }

    private void OnTeamsReady()
    {
        _isActive = true;
        _untilPing = PingInterval;
    }

    private void Stop()
    {
        _isActive = false;
        _pings.Clear();
        battleContext.WaitingForMaster.Value = false;
    }

    private void OnMasterPing(MasterPingData data)
    {
        var now = loop.Clock.RealTime;
        var (since, count) = _answers.GetValueOrDefault(data.PlayerId);
        (since, count) = now - since < 1.0 ? (since, count + 1) : (now, 1);
        _answers[data.PlayerId] = (since, count);
        if (count <= MaxAnswers)
        {
            teams.GetPlayer(data.PlayerId)?.Send(PlayerPingAcceptData.Create(data.PingId));
        }
    }

    /// <summary>
    /// Counts the answered ping and all earlier ones as answered, because any answer shows that the master is there.
    /// </summary>
    private void OnPingAccept(PlayerPingAcceptData data)
    {
        while (_pings.TryPeek(out var ping) && ping.Id <= data.PingId)
        {
            _pings.Dequeue();
            battleContext.MasterHeardUntil = ping.SentAt;
            _silentSince = loop.Clock.RealTime;
            if (ping.Id == data.PingId)
            {
                battleContext.MasterRoundTripTime.ComputeAverage((float)(_silentSince - ping.SentAt));
            }
        }

        if (_pings.Count > 0)
        {
            Log.Info($"#logic# lost pings: {_pings.Count}");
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
}
