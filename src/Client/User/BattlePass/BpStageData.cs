/*
 * Links the free and premium rewards of successive stages into one chain and keeps their states in
 * step with the player's points, premium status and taken rewards. Changes arrive through the
 * subscriptions made in the constructor, pass through the private update methods into
 * BpRewardData.Update, and come back through UpdateCollectable. Dispose ends these subscriptions.
 */
using Kesh.Content.Economy;
using R3;

namespace Kesh.Client.User.BattlePass;

/// <summary>
/// A stage of the battle pass with the player's progress. Create the stages in their order, because they must also
/// react to changes in that order.
/// </summary>
public sealed class BpStageData : IDisposable
{
    public BpStageData(BattlePassSeason.Stage stage, UserInfo userInfo, BpStageData? prev, Money stageCost)
    {
        (Stage, UserInfo, Prev, StageCost) = (stage, userInfo, prev, stageCost);
        // The chain runs from free to premium and on to the next stage's free reward. Both rewards
        // must exist before the subscriptions below, because an R3 reactive property hands its
        // current value to a new subscriber at once, and the handlers touch both.
        FreeRewardData = new BpRewardData(this, prev?.PremiumRewardData, First(stage.Bonus), isPremium: false);
        PremiumRewardData = new BpRewardData(this, FreeRewardData, First(stage.PremiumBonus), isPremium: true);
        CurrentPoints = new ReactiveProperty<int>(stage.Points);
        PrevPoints = new ReactiveProperty<int>(prev?.Stage.Points ?? 0);

        DataSubscription.Add(userInfo.BattlePassScores.Subscribe(UpdatePoints));
        DataSubscription.Add(userInfo.HasPremium.Subscribe(UpdatePremium));
        DataSubscription.Add(userInfo.CollectedBattlePassRewards.Changes.Subscribe(_ => UpdateFreeRewardData()));
        DataSubscription.Add(userInfo.CollectedBattlePassPremiumRewards.Changes.Subscribe(_ => UpdatePremiumRewardData()));
        if (prev != null)
        {
            // A reward sets Collected last in its update, so its other states are already new when
            // this stage walks back along the chain.
            DataSubscription.Add(prev.FreeRewardData.Collected.Subscribe(_ => UpdatePremiumRewardData()));
            DataSubscription.Add(prev.PremiumRewardData.Collected.Subscribe(_ => UpdateFreeRewardData()));
        }

        static Bonus? First(Bonuses? bundle) => bundle?.Elements is [var first, ..] ? first.Data : null;
    }

    public BattlePassSeason.Stage Stage { get; }

    public int Index => Stage.Index;

    public UserInfo UserInfo { get; }

    public BpStageData? Prev { get; }

    /// <summary>Price for buying a stage. It is the same for all stages.</summary>
    public Money StageCost { get; }

    public BpRewardData FreeRewardData { get; }

    public BpRewardData PremiumRewardData { get; }

    public ReactiveProperty<int> CurrentPoints { get; }

    public ReactiveProperty<int> PrevPoints { get; }

    public ReactiveProperty<bool> LockedCellPointsNotEnough { get; } = new(false);

    /// <summary>
    /// Whether this is the next stage that the player will reach. It is the only one that they can buy.
    /// </summary>
    public ReactiveProperty<bool> LockedCanBuyLevel { get; } = new(false);

    public ReactiveProperty<bool> UnlockedCollectable { get; } = new(false);

    public CompositeDisposable DataSubscription { get; } = [];

    public void Dispose() => DataSubscription.Dispose();

    internal void UpdateCollectable() =>
        UnlockedCollectable.Value = FreeRewardData.Collectable.Value || PremiumRewardData.Collectable.Value;

    private void UpdatePoints(int points)
    {
        LockedCellPointsNotEnough.Value = points < Stage.Points;
        // With stages at 100 and 200 points, a player with 150 can buy only the second one: 150 is
        // below 200, but not below the previous 100.
        LockedCanBuyLevel.Value = LockedCellPointsNotEnough.Value && points >= PrevPoints.Value;
        UpdateFreeRewardData();
    }

    private void UpdatePremium(int premium)
    {
        // Must be set before the update below, which reads it.
        PremiumRewardData.LockedRewardNoPremium.Value = premium == 0;
        UpdateFreeRewardData();
    }

    private void UpdateFreeRewardData()
    {
        // Taken rewards are keyed by the stage's required points, not by its index. The premium
        // reward is updated afterwards because it depends on the free one before it.
        FreeRewardData.Update(UserInfo.CollectedBattlePassRewards.Contains(Stage.Points));
        UpdatePremiumRewardData();
    }

    private void UpdatePremiumRewardData() =>
        PremiumRewardData.Update(UserInfo.CollectedBattlePassPremiumRewards.Contains(Stage.Points));
}
