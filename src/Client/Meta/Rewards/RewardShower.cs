using Kesh.Client.Foundation;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Rewards;

/// <summary>
/// Shows rewards to the player, one after the other. Rewards that arrive during a battle, or while the game is
/// reloading, appear later on the home screen.
/// </summary>
public sealed class RewardShower(AppContext appContext, UserInfo userInfo, ScreenQueueController queue) : IInitializable, IDisposable
{
    /// <summary>Rewards that haven't been shown yet, with the ids of their players.</summary>
    private readonly List<(int PlayerId, RewardContext Reward)> _unseen = [];

    /// <summary>Unseen rewards that appear as soon as the rewards window closes.</summary>
    private readonly Queue<RewardContext> _next = [];

    private IDisposable? _subscription;

    /// <summary>Whether rewards can be shown at once. Home isn't ready while it is being loaded or left.</summary>
    private bool IsHomeReady => appContext.AppPhase.Value == AppPhase.Base && ScreenType.Base.IsOpened();

    public void Initialize() => _subscription = Streams.Subscribe<ScreenType>(UiEvent.ScreenClosed, OnScreenClosed);

    public void Dispose() => _subscription?.Dispose();

    public void Show(RewardContext reward)
    {
        if (!IsHomeReady)
        {
            ShowLater(reward);
        }
        else if (ScreenType.Reward.IsOpened())
        {
            _unseen.Add((userInfo.Id.Value, reward));
            _next.Enqueue(reward);
        }
        else
        {
            ScreenType.Reward.Open(reward);
        }
    }

    /// <summary>
    /// Shows the rewards when the player is at home. Popups that are already waiting there appear first.
    /// </summary>
    public void ShowLater(RewardContext reward)
    {
        _unseen.Add((userInfo.Id.Value, reward));
        Enqueue(reward);
    }

    /// <summary>
    /// Queues the rewards that haven't been shown yet, and returns whether there are any. Called when the home screen
    /// starts, after its queue of popups has been cleared.
    /// </summary>
    public bool TryEnqueueUnseen()
    {
        _next.Clear();
        _unseen.RemoveAll(entry => entry.PlayerId != userInfo.Id.Value);
        _unseen.ForEach(entry => Enqueue(entry.Reward));
        return _unseen.Count > 0;
    }

    private void Enqueue(RewardContext reward) => queue.Add(ScreenType.Reward, reward, () => TryTake(reward));

    private bool TryTake(RewardContext reward) => _unseen.RemoveAll(entry => entry.Reward == reward) > 0;

    /// <summary>
    /// Shows the next rewards. If the player is leaving home, they stay unseen and appear when the player returns.
    /// </summary>
    private void OnScreenClosed(ScreenType screen)
    {
        if (screen == ScreenType.Reward && IsHomeReady && !ScreenType.Reward.IsOpened() && _next.TryDequeue(out var reward) && TryTake(reward))
        {
            ScreenType.Reward.Open(reward);
        }
    }
}
