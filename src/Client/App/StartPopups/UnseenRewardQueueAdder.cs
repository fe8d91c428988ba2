using Kesh.Client.Meta.Rewards;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.App.StartPopups;

/// <summary>
/// Shows rewards that the player hasn't seen yet, for example for a purchase that was only completed after a restart of
/// the game.
/// </summary>
public sealed class UnseenRewardQueueAdder(RewardShower rewards) : IScreenQueueAdder
{
    public bool TryEnqueue() => rewards.TryEnqueueUnseen();
}
