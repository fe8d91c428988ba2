/*
 * Binds a list row to a stage: SetData passes the free reward to the left view and the premium one
 * to the right, then subscribes to the stage's flags so that the row redraws itself. The caller
 * owns the returned subscriptions; disposing them also clears both reward views.
 */
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.BattlePass;
using Kesh.Content;
using Kesh.Engine.Tree;
using R3;

namespace Kesh.Client.Meta.Features.BattlePass;

/// <summary>Shows a stage of the battle pass with its two rewards.</summary>
public sealed class BpRewardCellView : Component
{
    [Authored]
    public BpRewardView RewardItemLeft { get; set; } = null!;

    [Authored]
    public BpRewardView RewardItemRight { get; set; } = null!;

    public BpStageData? Data { get; private set; }

    public ReferenceView Refs => field ??= Node.Get<ReferenceView>()!;

    /// <returns>Subscriptions to dispose when the row no longer shows the stage.</returns>
    public IDisposable SetData(BpStageData data, IPlayer player)
    {
        // Must be set before subscribing, because UpdateCell reads it and can run as soon as the
        // subscription is made.
        Data = data;
        Refs.SetText(TextRole.Number, data.Index);
        Refs.OnClick(ButtonRole.Pay, static () => ScreenType.BpLevelBuy.Open());
        RewardItemLeft.SetData(data.FreeRewardData, player);
        RewardItemRight.SetData(data.PremiumRewardData, player);
        return Disposable.Combine(
            data.LockedCellPointsNotEnough.Subscribe(isLocked => Refs.SetState(isLocked ? StateRole.Locked : StateRole.Unlocked)),
            Observable.CombineLatest(data.UnlockedCollectable, data.LockedCanBuyLevel).Subscribe(_ => UpdateCell()),
            Disposable.Create(() =>
            {
                RewardItemLeft.Clear();
                RewardItemRight.Clear();
            }));
    }

    private void UpdateCell()
    {
        Refs.SetState(Data!.UnlockedCollectable.Value ? StateRole.Full : StateRole.Empty);
        Refs.SetState(Data.LockedCanBuyLevel.Value ? StateRole.Active : StateRole.Inactive);
        // The price is written only while the level can be bought and its cost has a money type;
        // otherwise the text keeps its previous value.
        if (Data.LockedCanBuyLevel.Value && Data.StageCost is { Data: { MoneyType: { } type } price })
        {
            Refs.SetText(TextRole.MoneyCount, $"{type.GetGlyphId()} {price.Money}");
        }
    }
}
