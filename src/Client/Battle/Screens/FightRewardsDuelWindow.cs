using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Records;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Engine.Tweens;
using R3;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Shows the rewards of a duel or of a battle in an adventure run. Between two battles of a run, the player can
/// continue the run or leave it.
/// </summary>
// This window may lack the states below, because it passes them to other windows that it opens.
[UiScreen(ScreenType.FightRewardsDuel), MayLack(StateRole.ArrowBottom, StateRole.ArrowRight, StateRole.Exit)]
public sealed class FightRewardsDuelWindow(
    AppContext app, Teams teams, UserInfo user, FightRewardStorage kept, PlayerManager player, BattleContext battle)
    : BaseFightRewardsWindow(app, teams, user, kept, player, battle)
{
    /// <summary>Maximum number of rewards in the first row.</summary>
    private const int FirstRow = 3;

    /// <summary>Time in which the rating counts up or down to its new value, in seconds.</summary>
    [Authored]
    public float RatingAnimationDuration { get; set; } = 3f;

    [Authored]
    public float TokensAnimationDuration { get; set; } = 1.4f;

    private bool IsRun => Fight.StageMax > 0;

    protected override void OnOpen(object? context)
    {
        base.OnOpen(context);
        WhileOpened.Add(Player.Lifes.Subscribe(
            lives => GetContainer(ContainerRole.PlayerHearts)!.FillHearts(lives, Player.FullLifes.Value)));
        _ = SetState(StateRole.HideTreasureCard);
        if (IsRun)
        {
            _ = SetState(Fight.BattleResult != FightResultType.Victory ? StateRole.AdventureDefeat
                : Fight.StageMax == Fight.StageNumber + 1 ? StateRole.LastStageVictory : StateRole.StageVictory);
        }

        ShowTreasureMap();
        if (Storage.GetMoneyType((int)MoneyId.DoubleToken) is { } doubleToken)
        {
            OnClick(ButtonRole.MoneyInfo, () => MoneyInfoHelper.ShowMoneyInfo(Refs, doubleToken));
        }
    }

    /// <summary>
    /// Called when the player clicks the close button. In an adventure run, this ends the run, so they have to confirm
    /// it.
    /// </summary>
    protected override void OnCloseClick()
    {
        if (IsRun)
        {
            ScreenType.PopupTwoOptions.Open(new TwoOptionsWindow.Context
            {
                StateRole = StateRole.Exit, Callback = base.OnCloseClick,
                Description = Fight.TreasureMap != null ? "Adventure_leave_map" : null,
            });
        }
        else
        {
            base.OnCloseClick();
        }
    }

    protected override void OnOpenChestClicked()
    {
        if (Fight.BattleResult == FightResultType.Defeat || !User.AdventureMode.Active)
        {
            base.OnOpenChestClicked();
            return;
        }

        // Keep this window open, because the player may still have to decide whether to continue the run.
        OfferChest(() =>
        {
            if (IsOpened && !CanWatchChest)
            {
                RebuildPages();
            }
        });
    }

    protected override void FillRewards()
    {
        var videoAd = Fight.FightResultInfo?.VideoAdRewards ?? [];
        var treasureMap = Fight.FightResultInfo?.TreasureMapRewards ?? [];
        var rows = GetContainer(ContainerRole.Rewards)!;
        rows.FillWithSources(Storage, (StateRole.Battle, Fight.Rewards), (StateRole.Advert, videoAd), (StateRole.TreasureCard, treasureMap));

        // Hide the list of sources if all rewards come from the battle itself.
        rows.Node.ActiveSelf = videoAd.Count + treasureMap.Count > 0;
        var all = RewardOrder.Sort(RewardOrder.Merge(Fight.Rewards, videoAd, treasureMap), MoneyId.Token, MoneyId.Gold);
        GetContainer(ContainerRole.FirstItemsRow)!.FillWithItems(all.Take(FirstRow), (view, reward) => Show(view, reward));
        GetContainer(ContainerRole.SecondItemsRow)!.FillWithItems(all.Skip(FirstRow), (view, reward) => Show(view, reward));
        _ = SetState(all.Count > FirstRow ? StateRole.ShowSecondRow : StateRole.HideSecondRow);
        ShowPlayer();
    }

    private void Show(ReferenceView view, RewardInfo reward)
    {
        reward.FillView(view, Storage);
        if (reward is { Type: RewardType.Money, MoneyInfo.Type: MoneyId.Token } && DoubleTokens > 0)
        {
            Count(reward.Count, reward.Count + DoubleTokens, TokensAnimationDuration, value => view.SetAmount(TextRole.Count, value));
        }
    }

    private void ShowPlayer()
    {
        var self = Teams.Self;
        SetText(TextRole.Name, PlayerText.Literal(self.Nick));
        SetText(TextRole.PlayerLevel, self.CastleLevel);
        SetText(TextRole.PlayerWinRate, $"{self.WinRate}%");
        GetInnerRef(InnerRefRole.UserAvatar)!.FillAvatarView(self.AvatarPath, self.AvatarFramePath);
        if (Fight.FightResultInfo is { } info)
        {
            Count(info.Rating - info.RatingDiff, info.Rating, RatingAnimationDuration, value => SetAmount(TextRole.Rating, value));
        }

        _ = SetState(DoubleTokens > 0 ? StateRole.ShowDoubleReward : StateRole.HideDoubleReward);
        if (DoubleTokens > 0)
        {
            var left = User.DoubleTokens.Value;
            Count(left + DoubleTokens, left, TokensAnimationDuration, value => SetAmount(TextRole.BonusTokenCount, value));
        }
    }

    /// <summary>
    /// Shows the treasure map that the battle has given, if any. Such a map adds rewards to a later adventure run.
    /// </summary>
    private void ShowTreasureMap()
    {
        var map = Fight.FightResultInfo?.Bonuses.Select(static bonus => (bonus.BonusProto.Data as Bonus.BonusItem)?.ItemId)
            .FirstOrDefault(static item => item?.Type is Item.TreasureMapItem);
        if (map != null)
        {
            _ = SetState(StateRole.ShowTreasureCard);
            SetImage(ImageRole.Treasure, map.Icon);
            OnClick(ButtonRole.Info, () => new TreasureMapInfoBubbleContext
            {
                TreasureMap = map, Anchor = GetButton(ButtonRole.Info)!.Button.Node.Rect, InCenter = true,
                States = [StateRole.ArrowBottom, StateRole.ArrowRight],
            }.Open());
        }
    }

    /// <summary>Lets a number count evenly up or down to its new value. Stops when the window closes.</summary>
    private void Count(int from, int to, float seconds, Action<int> show)
    {
        var value = from;
        show(from);
        var tween = Tween.To(() => value, next => show(value = next), to, seconds).SetEase(Ease.Linear);
        WhileOpened.Add(Disposable.Create(() => tween.Kill()));
    }
}
