using Kesh.Client.Meta.Rewards;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.App.StartPopups;

/// <summary>What came when the player wasn't home, such as a purchase that was paid before the game was closed.</summary>
public sealed class UnseenRewardQueueAdder(RewardShower rewards) : IScreenQueueAdder
{
    public bool TryEnqueue() => rewards.TryEnqueueUnseen();
}
