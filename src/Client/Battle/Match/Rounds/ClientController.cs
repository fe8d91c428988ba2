/*
 * Leads the client through the time around fights, using event subscriptions and a check in each
 * frame. TeamsReady leads to the intro, the end of a round starts a new popup chain in _popups
 * with its result and bonus cards, and turn popups are appended behind that chain. Meanwhile, Tick
 * watches one countdown for a battle that doesn't begin and another for a silent master, and both
 * can end in a fight against bots. Initialize has to run before Tick, because it arms the first
 * countdown. Dispose cancels _gone, the token that the timed waits share.
 */
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// Shows what happens between the fights, one thing after the other: the intro, a round's result, the cards for the
/// next round, and whose turn it is. If the battle can't begin, or the master doesn't continue it, the player continues
/// offline, with bots instead of the others.
/// </summary>
public sealed class ClientController(
    Storage storage, BattleContext battleContext, Teams teams, BattleManager battleManager, PlayerManager playerManager,
    SharedState sharedState, RoundPatience patience, BattleScreens screens, Stage stage) : IInitializable, ITickable, IDisposable
{
    private const float ResultSeconds = 0.7f;
    private const float FadeSeconds = 0.4f;

    private readonly CompositeDisposable _subscriptions = [];
    private readonly CancellationTokenSource _gone = new();
    private float _fallbackTimer;
    /// <summary>
    /// Limits the extension of _fallbackTimer to a single one. It isn't reset afterwards, not even
    /// by a battle reset.
    /// </summary>
    private bool _hasWaitedLonger;

    /// <summary>
    /// Time for which this client still waits for a silent master, in seconds; -1 while the master answers.
    /// </summary>
    private float _silenceTimer = -1f;

    /// <summary>
    /// Completes when this player's next round starts, and is cancelled if another round ends
    /// before that. Null until the first round has ended and after a reset.
    /// </summary>
    private TaskCompletionSource? _nextRound;
    /// <summary>
    /// The end of the popup chain. Whatever is appended waits for this task, so that windows don't
    /// overlap.
    /// </summary>
    private Task _popups = Task.CompletedTask;
    private int _teamsReadyCount;

    /// <summary>
    /// Whether a player has left the room without announcing themselves. This is false while messages are waiting to be
    /// delivered, because one of them may be the announcement.
    /// </summary>
    private bool IsSomebodyMissing => teams.Self == null && battleContext.Rooms is { OfflineMode: false, InRoom: true } room && Streams.IsQueueEmpty()
        && battleManager.Players.Count + room.Players.Count(member => battleManager.Players.TrueForAll(player => player.PhotonUserId != member.UserId))
            < battleContext.RoomInfo.AlivePlayersCount;

    public void Initialize()
    {
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe(SyncEvent.BattleReset, OnBattleReset),
            Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
            Streams.Subscribe<PlayerEndRoundData>(NetPlayerEvent.RoundFinished, OnRoundFinished),
            Streams.Subscribe<StateRole>(UiEvent.AddTurnPopup, role => Append(() => ShowTurnPopup(role))),
            Streams.Subscribe(UiEvent.TeamsReady, () => OnTeamsReady().Forget("#logic# Starting the intro")),
            battleContext.WaitingForMaster.Subscribe(isWaiting => _silenceTimer = isWaiting ? storage.CoreSettings.FallbackTimer : -1f));
        _fallbackTimer = storage.CoreSettings.FallbackTimer;
    }

    public void Dispose()
    {
        _subscriptions.Dispose();
        _gone.Cancel();
    }

    public void Tick()
    {
        // Touches are passed on before the check for the battle's end, so they're still reported
        // when the battle is over.
        foreach (var happened in stage.Input)
        {
            if (happened.Kind == InputKind.PointerDown)
            {
                Streams.Raise(UiEvent.BaseScreenTouch);
            }
        }

        if (sharedState.IsOver)
        {
            return;
        }

        // A positive value means that the battle hasn't started yet. Example: of 2 expected
        // players, one has announced themselves and nobody else is in the room, so 1 + 0 < 2 and
        // somebody is missing. If the other were still in the room, unannounced, 1 + 1 would be
        // enough.
        if (_fallbackTimer > 0f && IsSomebodyMissing)
        {
            Log.Info("#logic# Somebody left before the battle could begin");
            // Has to be negative before the call, or the next frame would enter this branch again
            // while GoOnWithoutOthers is still waiting.
            _fallbackTimer = -1f;
            GoOnWithoutOthers().Forget("#logic# Going on without the others");
        }
        else if (_fallbackTimer.IsTimerComplete())
        {
            if (!_hasWaitedLonger && battleContext.Rooms is { OfflineMode: false } room && room.Players.Count >= battleContext.RoomInfo.AlivePlayersCount)
            {
                // All players are still in the room, so a very bad line may have delayed the start. Wait once more.
                Log.Info("#logic# All are here: the battle may still begin");
                (_hasWaitedLonger, _fallbackTimer) = (true, storage.CoreSettings.FallbackTimer);
                return;
            }

            Log.Info("Fallback timer complete!");
            GoOnWithoutOthers().Forget("#logic# Going on without the others");
        }
        else if (_silenceTimer.IsTimerComplete() || patience.IsOver(FrameLoop.Current.Clock))
        {
            Log.Info("#logic# The master has been silent for too long");
            RestartBattleInOfflineMode();
        }
    }

    /// <summary>Starts the intro. Several calls within a frame count as one.</summary>
    private async Task OnTeamsReady()
    {
        // Each call remembers its own number. After two calls, the field is 2, so the first call,
        // holding 1, gives up below and the second one opens the intro.
        var count = ++_teamsReadyCount;
        await Waits.WaitOneFrame(_gone.Token);
        await Waits.WaitForEndOfFrame(_gone.Token);
        if (count != _teamsReadyCount || sharedState.IsOver)
        {
            return;
        }

        Log.Info("#pve# ClientController.OnTeamsReady");
        Streams.Raise(UiEvent.StartIntro);
        ScreenType.LoadingSplashScreen.Close();
        ScreenType.MainLoadingSplashScreen.Close();
        if (battleContext.IsSkipIntro)
        {
            FinishIntro();
        }
        else
        {
            screens.Open(ScreenType.BattleIntro, FinishIntro);
        }
    }

    private void FinishIntro()
    {
        // The intro's window may also close because the battle is over.
        if (!_gone.IsCancellationRequested && !sharedState.IsOver)
        {
            Streams.Raise(UiEvent.FinishIntro);
            Streams.Raise(UiEvent.TutorialRoundPreparationStarted);
        }
    }

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        if (teams.IsSelf(data.PlayerId))
        {
            _fallbackTimer = -1f;
            _nextRound?.TrySetResult();
        }
    }

    private void OnRoundFinished(PlayerEndRoundData data)
    {
        if (sharedState.IsOver)
        {
            return;
        }

        // If the previous round's popup still waits for its next round, this ends that sequence
        // with a cancellation, so its bonus cards don't appear on top of the new result.
        _nextRound?.TrySetCanceled();
        _nextRound = new TaskCompletionSource();
        Streams.Raise(UiEvent.DisableHud);
        // A fight also counts as timed out shortly before its last frame. With 1800 frames in
        // total and 60 to drop, this holds from frame 1740 on.
        var isTimeUp = data.Frame >= sharedState.TotalFightFrames - battleContext.DropRoundFrames;
        // The round index is handed over now, because the shared one may already have advanced
        // when the windows open.
        _popups = ShowRoundEnd(data.RoundResult, sharedState.RoundIndex, isTimeUp, _nextRound.Task);
        _popups.Forget("#logic# Showing a round's end");
    }

    private async Task ShowRoundEnd(FightResultType roundResult, int roundIndex, bool isTimeUp, Task nextRound)
    {
        await Waits.WaitOneFrame(_gone.Token);
        // The fade follows the wait and is therefore subtracted. With a duration of 2 s from the
        // rules, closing takes at least 2 + 0.7 - 0.4 = 2.3 s, and the cards come after 2.7 s.
        var seconds = battleContext.Rules.GetEndRoundPopupDuration(roundIndex) + ResultSeconds - FadeSeconds;
        // The popup stays until both have happened: its time is over and this player's next round
        // has started. A slow master therefore keeps it open longer.
        var closing = Task.WhenAll(nextRound.WaitAsync(_gone.Token), Waits.WaitSeconds(seconds, _gone.Token));
        var context = roundResult switch
        {
            FightResultType.Victory => RoundWindowContext.Victory(roundIndex + 1, closing),
            FightResultType.Defeat => RoundWindowContext.Defeat(roundIndex + 1, playerManager.Lifes.Value, closing),
            _ => RoundWindowContext.Nobody(roundIndex + 1, playerManager.Lifes.Value, closing),
        };
        ScreenType.RoundPopup.Open(context with { IsTimeUp = isTimeUp });
        Streams.Raise(UiEvent.TutorialRoundFinishWindowOpened);
        await closing;
        await Waits.WaitSeconds(FadeSeconds, _gone.Token);
        await ShowBonusCards(roundResult, roundIndex);
    }

    private Task ShowBonusCards(FightResultType roundResult, int roundIndex)
    {
        if (sharedState.IsOver)
        {
            return Task.CompletedTask;
        }

        var rules = battleContext.Rules;
        var (given, extra) = battleContext.IsTutorialFight
            ? (rules.GetPlayerStartRoundSummons(roundIndex, teams.Self.Seat), 0)
            : (rules.GetFinishRoundSummons(FightResultType.Victory, roundIndex, isOpponent: false), 0);
        if (!battleContext.IsTutorialFight)
        {
            // The window shows the reward for a victory and the difference to the actual result
            // separately. If a victory gives 5 and a defeat 7, a defeat shows 5 and 2, and a
            // victory 5 and 0.
            extra = rules.GetFinishRoundSummons(roundResult, roundIndex, isOpponent: false) - given;
        }

        Streams.Raise(UiEvent.TutorialRoundPreparationStarted);
        Streams.Raise(UiEvent.EnableHud);
        Streams.Raise(UiEvent.ResetNexuses);
        var closed = new TaskCompletionSource();
        // Indexes start at 0 and the cards are for the following round: after index 0, the window
        // shows round 2.
        var context = new BonusCardsWindowContext(roundIndex + 2, given, extra, () => closed.TrySetResult());
        screens.Open(ScreenType.BonusCards, context, context.OnAfterClose);
        // Keeps the chain waiting until the window is closed, so a turn popup appears after the
        // cards.
        return closed.Task.WaitAsync(_gone.Token);
    }

    private void Append(Func<Task> popup)
    {
        _popups = After(_popups);
        _popups.Forget("#logic# Showing whose turn it is");

        async Task After(Task before)
        {
            // If an earlier popup fails or is cancelled, this throws and the appended popup is
            // skipped. The next round's end starts a fresh chain.
            await before;
            await popup();
        }
    }

    private async Task ShowTurnPopup(StateRole role)
    {
        if (await UIController.OpenScreenWithType<Window>(ScreenType.YourTurn) is not { } window)
        {
            return;
        }

        window.SetText(TextRole.Title, sharedState.RoundIndex + 1);
        _ = window.SetState(StateRole.FadeIn);
        _ = window.SetState(role);
        await Waits.WaitSeconds(1f, _gone.Token);
        await window.SetState(StateRole.FadeOut);
        await Waits.WaitSeconds(0.5f, _gone.Token);
        ScreenType.YourTurn.Close();
    }

    private async Task GoOnWithoutOthers()
    {
        Streams.Raise(UiEvent.MatchingCancel);
        // Not everybody has joined the battle, so there aren't enough players to turn into bots,
        // and a new bot fight is requested instead of a restart.
        if (battleManager.Players.Count < battleContext.RoomInfo.Players.Count)
        {
            await Waits.WaitSeconds(1f, _gone.Token);
            Streams.Raise(UiEvent.StartBotFight, battleContext.FightMode);
            return;
        }

        var window = await UIController.OpenScreenWithType<Window>(ScreenType.BattleUpdate);
        _ = window?.SetState(StateRole.FadeIn);
        await Waits.WaitSeconds(1f, _gone.Token);
        // Runs while the window covers the screen, and also if the window couldn't be opened.
        RestartBattleInOfflineMode();
        _ = window?.SetState(StateRole.FadeOut);
        await Waits.WaitSeconds(0.5f, _gone.Token);
        ScreenType.BattleUpdate.Close();
    }

    private void RestartBattleInOfflineMode()
    {
        // ConnectionController stops pinging on this event and clears WaitingForMaster, which in
        // turn sets _silenceTimer back to -1.
        Streams.Raise(UiEvent.RestartOffline, battleContext);
        foreach (var player in battleManager.Players)
        {
            // Has to be done before the master events below, so that their handlers already see
            // who is a bot.
            player.IsBot = !teams.IsSelf(player.PlayerId);
        }

        Streams.Raise(ServerEvent.ClientBecomeMaster);
        Streams.Raise(ServerEvent.MasterSwitched, battleContext.Rooms.LocalPlayer.UserId);
    }

    private void OnBattleReset()
    {
        // Zero fails the test for a positive value in Tick, so the search for missing players
        // stays off after a reset.
        _fallbackTimer = 0f;
        _nextRound = null;
        // Popups appended from now on don't wait for windows from before the reset.
        _popups = Task.CompletedTask;
    }
}
