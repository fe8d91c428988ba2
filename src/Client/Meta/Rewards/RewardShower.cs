using Kesh.Client.Foundation;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;

namespace Kesh.Client.Meta.Rewards;

/// <summary>
/// Shows rewards to the player. Rewards that arrive during a battle, or while the game is reloading, appear later on
/// the home screen.
/// </summary>
public sealed class RewardShower(AppContext appContext, UserInfo userInfo, ScreenQueueController queue)
{
    /// <summary>Rewards that haven't been shown yet, with the ids of their players.</summary>
    private readonly List<(int PlayerId, RewardContext Reward)> _unseen = [];

    public void Show(RewardContext reward)
    {
        // Home isn't ready while it is being loaded or left.
        if (appContext.AppPhase.Value == AppPhase.Base && ScreenType.Base.IsOpened())
        {
            ScreenType.Reward.Open(reward);
        }
        else
        {
            ShowLater(reward);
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
        _unseen.RemoveAll(entry => entry.PlayerId != userInfo.Id.Value);
        _unseen.ForEach(entry => Enqueue(entry.Reward));
        return _unseen.Count > 0;
    }

    private void Enqueue(RewardContext reward) =>
        queue.Add(ScreenType.Reward, reward, () => _unseen.RemoveAll(entry => entry.Reward == reward) > 0);
}
