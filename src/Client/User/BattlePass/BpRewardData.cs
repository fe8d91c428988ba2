using Kesh.Content.Economy;
using R3;

namespace Kesh.Client.User.BattlePass;

/// <summary>
/// A reward of the battle pass. Players can only take the earliest reward that is available to them. The free reward of
/// a stage comes before its premium one.
/// </summary>
/// <param name="prev">The reward before this one; null for the first.</param>
/// <param name="bonus">
/// The first element of the stage's free or premium reward; null if the stage has no such reward.
/// </param>
public sealed class BpRewardData(BpStageData parent, BpRewardData? prev, Bonus? bonus, bool isPremium)
{
    public BpStageData Parent => parent;

    public BpRewardData? Prev => prev;

    public Bonus? Bonus => bonus;

    public bool IsPremium => isPremium;

    public ReactiveProperty<bool> Collected { get; } = new(false);

    /// <summary>
    /// Whether the player has unlocked the reward and hasn't taken it yet. Earlier rewards may have to be taken first.
    /// </summary>
    public ReactiveProperty<bool> CollectableInternal { get; } = new(false);

    /// <summary>Whether the player can take the reward now.</summary>
    public ReactiveProperty<bool> Collectable { get; } = new(false);

    public ReactiveProperty<bool> LockedRewardPointsNotEnough { get; } = new(false);

    public ReactiveProperty<bool> LockedRewardNoPremium { get; } = new(false);

    public bool LockedRewardPrevHasCollectable
    {
        get
        {
            for (var reward = prev; reward != null; reward = reward.Prev)
            {
                if (reward.CollectableInternal.Value)
                {
                    return true;
                }
            }

            return false;
        }
    }

    public override string ToString() =>
        $"[BpRewardData {parent.Index} Premium={isPremium} PrevHasCollectable={LockedRewardPrevHasCollectable}]";

    internal void Update(bool isTaken)
    {
        LockedRewardPointsNotEnough.Value = parent.LockedCellPointsNotEnough.Value;
        CollectableInternal.Value = bonus != null && !isTaken && !LockedRewardNoPremium.Value && !LockedRewardPointsNotEnough.Value;
        Collectable.Value = CollectableInternal.Value && !LockedRewardPrevHasCollectable;
        parent.UpdateCollectable();
        Collected.Value = isTaken;
    }
}
