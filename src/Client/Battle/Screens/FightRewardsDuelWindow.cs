using Kesh.Client.App;
using Kesh.Client.App.Commands;
using Kesh.Client.App.Player;
using Kesh.Client.App.Rewards;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Records;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Engine.Tweens;
using R3;

namespace Kesh.Client.Battle.Screens;

/// <summary>What a duel has brought, and the quests that it has brought on.</summary>
[UiScreen(ScreenType.FightRewardsDuel)]
public sealed class FightRewardsDuelWindow(Teams teams, UserInfo user, PlayerManager player, FightRewardStorage storage, AppContext app) : Window
{
    private const int FirstRow = 3;

    private FightRewardsContext _context = null!;

    /// <summary>Seconds.</summary>
    [Authored]
    public float RatingAnimationDuration { get; set; } = 3f;

    [Authored]
    public float TokensAnimationDuration { get; set; } = 1.4f;

    private int DoubleTokens => _context.FightResultInfo?.DoubleTokens ?? 0;

    protected override void OnOpen(object? context)
    {
        _context = (FightRewardsContext)context!;
        OnAfterClose = _context.OnAfterClose;
        var videoAd = _context.FightResultInfo?.VideoAdRewards ?? [];
        var treasureMap = _context.FightResultInfo?.TreasureMapRewards ?? [];
        Keep([_context.Rewards, videoAd, treasureMap]);
        var pages = new ProgressPages(Refs, user);
        OnClick(ButtonRole.Left, () => pages.Turn(-1));
        OnClick(ButtonRole.Right, () => pages.Turn(1));
        OnClick(ButtonRole.Close, () => Leave(goOn: false));
        OnClick(ButtonRole.Continue, () => Leave(goOn: true));
        WhileOpened.Add(Streams.Subscribe(SyncEvent.QuestsUpdated, pages.Rebuild));
        ShowRewards(videoAd, treasureMap);
        ShowPlayer();
        if (!app.IsAdAvail.Value)
        {
            new VideoPlacementNotAvailCommand("duel_double_reward").Send();
        }

        pages.Rebuild();
        _ = SetState(_context.BattleResult switch
        {
            FightResultType.Victory => StateRole.Victory,
            FightResultType.Defeat => StateRole.Defeat,
            _ => StateRole.Draw,
        });
        WhileOpened.Add(player.Lifes.Subscribe(
            lives => GetContainer(ContainerRole.PlayerHearts)!.FillHearts(lives, player.FullLifes.Value)));
        _ = SetState(StateRole.HideTreasureCard);
    }

    /// <summary>For the home screen.</summary>
    private void Keep(ReadOnlySpan<IReadOnlyList<RewardInfo>> lists)
    {
        storage.Clear();
        foreach (var list in lists)
        {
            storage.Add(list);
        }

        if (DoubleTokens > 0)
        {
            storage.Add(CurrencyType.DoubleToken, -DoubleTokens);
        }

        _ = SetState(storage.Get().Count > 0 ? StateRole.Reward : StateRole.EmptyReward);
    }

    private void Leave(bool goOn)
    {
        _context.OnResult?.Invoke(goOn);
        CloseSelf();
    }

    private void ShowRewards(IReadOnlyList<RewardInfo> videoAd, IReadOnlyList<RewardInfo> treasureMap)
    {
        var rows = GetContainer(ContainerRole.Rewards)!;
        rows.FillWithSources(
            Storage, (StateRole.Battle, _context.Rewards), (StateRole.Advert, videoAd), (StateRole.TreasureCard, treasureMap));

        // One source alone says nothing new.
        rows.Node.ActiveSelf = videoAd.Count + treasureMap.Count > 0;
        var all = RewardOrder.Sort(RewardOrder.Merge(_context.Rewards, videoAd, treasureMap), MoneyId.Token, MoneyId.Gold);
        GetContainer(ContainerRole.FirstItemsRow)!.FillWithItems(all.Take(FirstRow), (view, reward) => Show(view, reward));
        GetContainer(ContainerRole.SecondItemsRow)!.FillWithItems(all.Skip(FirstRow), (view, reward) => Show(view, reward));
        _ = SetState(all.Count > FirstRow ? StateRole.ShowSecondRow : StateRole.HideSecondRow);
    }

    private void Show(ReferenceView view, RewardInfo reward)
    {
        reward.FillView(view, Storage);
        if (reward is { Type: RewardType.Money, MoneyInfo.Type: MoneyId.Token } && DoubleTokens > 0)
        {
            Count(reward.Count, reward.Count + DoubleTokens, TokensAnimationDuration, value => view.SetText(TextRole.Count, value));
        }
    }

    private void ShowPlayer()
    {
        var self = teams.Self;
        SetText(TextRole.Name, PlayerText.Literal(self.Nick));
        SetText(TextRole.PlayerLevel, self.CastleLevel);
        SetText(TextRole.PlayerWinRate, $"{Math.Round(100.0 * self.WinsCount / Math.Max(1, self.FightsCount)):0}%");
        GetInnerRef(InnerRefRole.UserAvatar)!.FillAvatarView(self.AvatarPath, self.AvatarFramePath);
        if (_context.FightResultInfo is { } info)
        {
            Count(info.Rating - info.RatingDiff, info.Rating, RatingAnimationDuration, value => SetAmount(TextRole.Rating, value));
        }

        _ = SetState(DoubleTokens > 0 ? StateRole.ShowDoubleReward : StateRole.HideDoubleReward);
        if (DoubleTokens > 0)
        {
            var left = user.DoubleTokens.Value;
            Count(left + DoubleTokens, left, TokensAnimationDuration, value => SetText(TextRole.BonusTokenCount, value));
        }
    }

    /// <summary>Lets a number run to its new value while the window is open.</summary>
    private void Count(int from, int to, float seconds, Action<int> show)
    {
        var value = from;
        show(from);
        var tween = Tween.To(() => value, next => show(value = next), to, seconds);
        WhileOpened.Add(Disposable.Create(() => tween.Kill()));
    }
}
