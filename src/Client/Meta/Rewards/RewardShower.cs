using Kesh.Client.Foundation;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;

namespace Kesh.Client.Meta.Rewards;

/// <summary>
/// Shows what was won at home. Answers may be slow: whoever fights by then, or loads the game anew, sees it when he is back.
/// </summary>
public sealed class RewardShower(AppContext appContext, UserInfo userInfo, ScreenQueueController queue)
{
    /// <summary>Each is shown once, as soon as its player is home.</summary>
    private readonly List<(int PlayerId, RewardContext Reward)> _unseen = [];

    public void Show(RewardContext reward)
    {
        // While home comes or goes, its ground isn't there.
        if (appContext.AppPhase.Value == AppPhase.Base && ScreenType.Base.IsOpened())
        {
            ScreenType.Reward.Open(reward);
        }
        else
        {
            ShowLater(reward);
        }
    }

    /// <summary>Behind all that greets the player at home.</summary>
    public void ShowLater(RewardContext reward)
    {
        _unseen.Add((userInfo.Id.Value, reward));
        Enqueue(reward);
    }

    /// <summary>For the start of home, which empties the queue first. Whether there is any.</summary>
    public bool TryEnqueueUnseen()
    {
        _unseen.RemoveAll(entry => entry.PlayerId != userInfo.Id.Value);
        _unseen.ForEach(entry => Enqueue(entry.Reward));
        return _unseen.Count > 0;
    }

    private void Enqueue(RewardContext reward) =>
        queue.Add(ScreenType.Reward, reward, () => _unseen.RemoveAll(entry => entry.Reward == reward) > 0);
}
