using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.BattlePass;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.BattlePass;

/// <content>Taking a reward, or explaining it if the player can't take it.</content>
public sealed partial class BattlePassWindow
{
    private const float EffectSeconds = 2f;

    /// <summary>Time after which the last coin has left its reward, in seconds.</summary>
    private const double CoinsSeconds = 0.45;

    /// <summary>
    /// Time until which the list stays where it is, because coins are leaving a reward. Otherwise, they would come out
    /// of the next one.
    /// </summary>
    private double _coinsLeaveUntil;

    /// <summary>Scroll position at which the player has taken the latest reward.</summary>
    private float _takenAt;

    /// <summary>Takes a reward. Money is added at once, everything else when the server has replied.</summary>
    /// <param name="shower">Shows rewards that aren't money. If it is null, they aren't shown.</param>
    /// <param name="onError">
    /// Called if the server refuses. Money that was added too early is then corrected by the server's next snapshot.
    /// </param>
    public static void CollectReward(BpRewardData reward, UserInfo userInfo, RewardShower? shower, Action<string>? onError = null)
    {
        var command = new BattlePassRewardCollectCommand(reward.Parent.Stage.Points, reward.IsPremium) { OnError = onError ?? Log.Error };
        var taken = new User.Changes.DataClickInfo(reward);
        if (reward.Bonus is { Data: Bonus.BonusMoney } bonus)
        {
            Streams.Raise<Bonus>(UiEvent.ClientHandlerAddUserBonus, bonus);
            Streams.Raise(UiEvent.ClientHandlerGetBattlePassReward, taken);
        }
        else
        {
            command.OnSuccess = reply =>
            {
                var bonuses = userInfo.TakeRewards(reply);
                shower?.Show(new RewardContext(bonuses, userInfo.Storage) { LootboxId = reward.Bonus?.DataAsLootbox?.LootboxId?.Id ?? 0 });

                Streams.Raise(UiEvent.ClientHandlerGetBattlePassReward, taken);
            };
        }

        command.Send();
    }

    private void OnCellClick(DataClickInfo click)
    {
        var reward = click.Data;
        if (reward.Collected.Value)
        {
            if (reward.Bonus?.Data is Bonus.BonusMoney { MoneyType: { } type })
            {
                MoneyInfoHelper.ShowMoneyInfo(click.Refs, type);
            }
            else
            {
                ShowPopup(StateRole.Opened);
            }
        }
        else if (reward.Collectable.Value)
        {
            click.View.Interactive = false;
            CollectReward(reward, userInfo, rewards, error =>
            {
                Log.Error(error);
                click.View.Interactive = true;
            });
            if (reward.Bonus?.Data is Bonus.BonusMoney money)
            {
                click.Refs.RunEmitter(money, CurrencyType.DoubleToken);
                PlayEffect(click, money).Forget("#ui# A reward of the pass");
                LetCoinsLeave();
            }
        }
        else
        {
            Explain(click);
        }
    }

    private void LetCoinsLeave()
    {
        // The row before the next reward is at the start of the list once it has scrolled there. If the next reward
        // isn't visible yet, don't let the player wait for it.
        var list = _scroller.Scroller;
        if (list.ShownCells.Any(cell => cell.DataIndex == _scrollToIndex + 1))
        {
            (_coinsLeaveUntil, _takenAt) = (Stage.Loop.Clock.RealTime + CoinsSeconds, list.ScrollPosition);
        }
    }

    /// <summary>
    /// Scrolls to the chosen stage. Does nothing if the player has scrolled the list while coins were leaving.
    /// </summary>
    private void ScrollToStage()
    {
        var list = _scroller.Scroller;
        var hasWaited = _coinsLeaveUntil > 0;
        _coinsLeaveUntil = 0;
        if (hasWaited && (list.ScrollPosition != _takenAt || list.Area.IsMoving))
        {
            return;
        }

        var content = list.Area.Content!.Node;
        var before = content.WorldPosition;
        Stage.Dissolve.Begin();
        list.JumpToDataIndex(_scrollToIndex);
        moneyEffect.Scroll(content.WorldPosition - before, list.Node.Rect!.WorldBox);
    }

    private void Explain(DataClickInfo click)
    {
        var reward = click.Data;
        switch (reward.Bonus?.Data)
        {
            case Bonus.BonusMoney { MoneyType: { } type }:
                MoneyInfoHelper.ShowMoneyInfo(click.Refs, type);
                break;
            case Bonus.BonusLootbox { LootboxId: { } chest }:
                ScreenType.Lootbox.Open(new LootboxWindowContext
                {
                    IsBattlePass = true, HasPremium = userInfo.WithPremium, IsPremium = reward.IsPremium,
                    LineUnlocked = !reward.LockedRewardPointsNotEnough.Value, Lootbox = chest,
                    League = Storage.FindLeagueByRating(userInfo.RatingMax.Value), ForceOkButton = true,
                });
                break;
            case Bonus.BonusEmoji:
                _ = click.Refs.GetInnerRef(InnerRefRole.SelectedEmoji)!.SetState(StateRole.IdleAnimation);
                break;
            default:
                ShowPopup(
                    reward.LockedRewardNoPremium.Value ? StateRole.Premium
                    : reward.LockedRewardPointsNotEnough.Value ? StateRole.Locked
                    : StateRole.Unlocked);
                break;
        }
    }

    private void ShowPopup(StateRole state)
    {
        _ = GetInnerRef(InnerRefRole.Self)!.SetState(state);
        _ = SetState(StateRole.FadeIn);
    }

    private async Task PlayEffect(DataClickInfo click, Bonus.BonusMoney money)
    {
        moneyEffect.Show(
            this, click.Refs.GetObject(ObjectRole.MountPoint)!.WorldPosition, MoneyIdExt.GetMoneyId(money.MoneyType?.Code ?? 0), money.Money);

        // Ignore clicks for a moment. Taking the reward has updated its view, which made it clickable again.
        click.View.Interactive = false;
        await Waits.WaitSeconds(EffectSeconds);
        click.View.Interactive = true;
    }
}
