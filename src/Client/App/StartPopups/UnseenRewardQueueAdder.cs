using Kesh.Client.Meta.Rewards;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.App.StartPopups;

/// <summary>
/// Shows rewards that came while the player wasn't on the home screen, for example for a purchase that was completed
/// after the game had been closed.
/// </summary>
public sealed class UnseenRewardQueueAdder(RewardShower rewards) : IScreenQueueAdder
{
    public bool TryEnqueue() => rewards.TryEnqueueUnseen();
}
