using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>Opens the windows after a battle.</summary>
public sealed class ResultScreens(BattleSettings battleSettings, BattleScreens screens) : IDisposable
{
    private readonly CancellationTokenSource _gone = new();

    public void Dispose() => _gone.Cancel();

    /// <summary>
    /// Closes all windows and shows the result after a short delay, in which the player can still see the field. If the
    /// battle's scene ends during the delay, nothing is shown.
    /// </summary>
    public void ShowFinish(ScreenType screen, FightFinishContext context)
    {
        Streams.Raise(UiEvent.CloseAllScreens);
        ShowLater().Forget("#ui# Showing the result");

        async Task ShowLater()
        {
            await Waits.WaitSeconds(battleSettings.FightFinishWindowDelay, _gone.Token);
            screens.Open(screen, context, context.OnAfterClose);
        }
    }

    public void ShowRewards(ScreenType screen, FightRewardsContext context) => Open(screen, context, context.OnAfterClose);

    public void Open(ScreenType screen, object context, Action onAfterClose) => screens.Open(screen, context, onAfterClose);
}
