using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Simulation.Modes;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Fights;

/// <summary>
/// Shows the number of the round before a fight, and then reveals the opponents' units: first those that their players
/// could no longer move, then the others. The fight's time limit includes the length of the reveal, so this length must
/// be the same on all clients.
/// </summary>
public sealed class OpponentAnimationManager(BattleContext battleContext, Round round, FrameLoop loop, IFightDisplay display) : IDisposable
{
    private const int NoRound = -1;

    private readonly bool _isPvp = !battleContext.IsBotFight;
    private CancellationTokenSource _reveal = new();
    private int _roundIndex = NoRound;
    private double _startTime;
    private float _totalDuration;
    private bool _isPlaying;
    private IReadOnlyCollection<BattleUnit> _enemies = [];
    private bool _hasStationary;
    private bool _hasNew;

    /// <summary>Whether the reveal is running.</summary>
    public bool IsPlaying => _isPlaying && loop.Clock.Time - _startTime < _totalDuration;

    /// <summary>Returns the length of the reveal, in seconds.</summary>
    public float GetTotalDuration() => _totalDuration;

    /// <summary>Calculates the length of the reveal, once per round, when the units are on the field.</summary>
    /// <param name="enemies">Units of the opponents, without mobs.</param>
    public void Calc(IReadOnlyCollection<BattleUnit> enemies)
    {
        if (_roundIndex == round.Index)
        {
            return;
        }

        _roundIndex = round.Index;
        _enemies = enemies;
        _hasStationary = enemies.Any(static enemy => enemy.IsStationary);
        _hasNew = enemies.Any(static enemy => !enemy.IsStationary);
        _totalDuration = battleContext.Rules.GetRevealDuration(_roundIndex, enemies, _isPvp);
    }

    /// <summary>Plays the reveal. The task ends when the fight may begin.</summary>
    public Task Play()
    {
        _startTime = loop.Clock.Time;
        if ((battleContext.IsSkipIntro && _roundIndex == 0) || battleContext.IsInstantStart)
        {
            Streams.Raise(UiEvent.PlayOpponentFadeOut, 0f);
            foreach (var enemy in _enemies)
            {
                display.Appear(enemy, atOnce: true);
            }

            return Task.CompletedTask;
        }

        _isPlaying = true;
        foreach (var enemy in _enemies)
        {
            display.Conceal(enemy);
        }

        ScreenType.RoundPopup.Open(RoundWindowContext.NewRound(_roundIndex + 1, RevealDuration.Popup));
        return Reveal(_reveal.Token);
    }

    /// <summary>Stops the reveal. Its length is calculated again for the next fight.</summary>
    public void Clear()
    {
        _roundIndex = NoRound;
        _isPlaying = false;
        _reveal.Cancel();
        _reveal = new CancellationTokenSource();
    }

    public void Dispose() => _reveal.Cancel();

    private async Task Reveal(CancellationToken stop)
    {
        await Waits.WaitSeconds(RevealDuration.Popup, stop);
        ScreenType.RoundPopup.Close();
        Streams.Raise(UiEvent.TutorialRoundFightStarted);
        display.AnnounceOpening();
        await Waits.WaitSeconds(RevealDuration.AfterPopup, stop);
        Streams.Raise(UiEvent.PlayOpponentFadeOut, RevealDuration.FadeOut);
        await Waits.WaitSeconds(RevealDuration.FadeOut, stop);
        if (_hasStationary || _isPvp)
        {
            ShowEnemies(stationary: true);
            await Waits.WaitSeconds(RevealDuration.Appear, stop);
        }

        if ((_hasStationary && _hasNew) || _isPvp)
        {
            await Waits.WaitSeconds(RevealDuration.BetweenAppears, stop);
        }

        if (_hasNew || _isPvp)
        {
            ShowEnemies(stationary: false);
            await Waits.WaitSeconds(RevealDuration.Appear, stop);
        }

        await Waits.WaitSeconds(RevealDuration.End, stop);
        _isPlaying = false;
    }

    private void ShowEnemies(bool stationary)
    {
        foreach (var enemy in _enemies)
        {
            if (enemy.IsStationary == stationary)
            {
                display.Appear(enemy, atOnce: false);
            }
        }
    }
}
