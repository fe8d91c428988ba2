using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.BattlePass;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using R3;

namespace Kesh.Client.Meta.Features.BattlePass;

/// <summary>Shows one reward of the battle pass and whether the player can take it.</summary>
public sealed class BpRewardView : Component
{
    private readonly SerialDisposable _dataSubscription = new();

    public BpRewardData? Data { get; private set; }

    public ReferenceView Refs => field ??= Node.Get<ReferenceView>()!;

    /// <summary>Whether the reward can be clicked. Becomes true again whenever the view is updated.</summary>
    public bool Interactive { get; set; } = true;

    public void SetData(BpRewardData data, IPlayer player)
    {
        Data = data;
        Refs.OnClick(ButtonRole.Pick, () =>
        {
            if (Interactive)
            {
                Streams.Raise(UiEvent.BattlePassCellClick, new DataClickInfo(data, Refs, this));
            }
        });
        _dataSubscription.Disposable = Observable.CombineLatest(data.Collected, data.Collectable, data.LockedRewardNoPremium)
            .Subscribe(_ => UpdateView(player));
    }

    /// <summary>Called when the row no longer shows the reward.</summary>
    public void Clear() => _dataSubscription.Disposable = null;

    protected override void OnDestroy() => _dataSubscription.Dispose();

    private void UpdateView(IPlayer player)
    {
        var data = Data!;
        Interactive = true;
        Refs.SetState(data.IsPremium ? StateRole.Premium : StateRole.Ordinary);
        data.Bonus?.InitView(Refs, player, isLootboxOpened: data.Collected.Value);
        Refs.SetState(
            data.Collected.Value ? StateRole.Collected
            : data.Collectable.Value ? StateRole.Collectable
            : data.LockedRewardNoPremium.Value ? StateRole.Locked
            : StateRole.Unlocked);
    }
}
