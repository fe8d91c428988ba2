using Kesh.Content.Economy;
using R3;

namespace Kesh.Client.User.BattlePass;

/// <summary>
/// One reward of the season's pass. In the track's order the free reward of a stage comes before its premium one; of all
/// rewards only the first that waits can be taken.
/// </summary>
/// <param name="parent">Its stage.</param>
/// <param name="prev">The reward before it.</param>
/// <param name="bonus">None where the stage has nothing on this line: that is never there to be taken.</param>
/// <param name="isPremium">On the premium line.</param>
public sealed class BpRewardData(BpStageData parent, BpRewardData? prev, Bonus? bonus, bool isPremium)
{
    public BpStageData Parent => parent;

    public BpRewardData? Prev => prev;

    public Bonus? Bonus => bonus;

    public bool IsPremium => isPremium;

    public ReactiveProperty<bool> Collected { get; } = new(false);

    /// <summary>Could be taken if it were its turn.</summary>
    public ReactiveProperty<bool> CollectableInternal { get; } = new(false);

    /// <summary>The one to take now.</summary>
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
