using System.Diagnostics;
using Kesh.Client.Battle.Match;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Simulation.Definitions;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Creates the views for the cards of all players at the start of a battle. Otherwise, the game would stutter when a
/// unit is first placed.
/// </summary>
public sealed class FightPreparation(
    FightView fight, FightContent content, BattleManager battleManager, Stage stage)
    : IInitializable, IDisposable
{
    /// <summary>Time after which loading pauses until the next frame, in milliseconds.</summary>
    private const int LoadingMilliseconds = 8;

    private readonly CancellationTokenSource _gone = new();
    private IDisposable? _subscription;

    public void Initialize() =>
        _subscription = Streams.Subscribe(UiEvent.TeamsReady, () => Prepare().Forget("#app# Preparing the battle"));

    public void Dispose()
    {
        _subscription?.Dispose();
        _gone.Cancel();
    }

    private async Task Prepare()
    {
        var cards = battleManager.Players.SelectMany(static player => player.Deck).Select(static card => card.Card!).Distinct().ToList();
        var spent = Stopwatch.StartNew();
        foreach (var _ in fight.Prepare(content, cards))
        {
            if (spent.ElapsedMilliseconds >= LoadingMilliseconds)
            {
                await stage.Loop.Waits.NextFrame(_gone.Token);
                spent.Restart();
            }
        }
    }
}
