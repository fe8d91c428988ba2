using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.User;
using Kesh.Client.User.Adventure;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Quests;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Text;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Base class of the windows that show a battle's rewards, progress in quests, and offers for watching videos. The
/// rewards are also stored for the home screen, where they fly to their counters.
/// </summary>
[MayLack(TextRole.StageTitle)] // Co-op battles have no stages.
public abstract class BaseFightRewardsWindow(
    AppContext app, Teams teams, UserInfo user, FightRewardStorage kept, PlayerManager player, BattleContext battle) : Window
{
    private const string HeartPlacement = "adventureHeart";

    /// <summary>Order of the chest's page among those of equal progress. Lower numbers come first.</summary>
    private const int ChestPriority = 0;

    private FightVideoChest _chest = null!;
    private ProgressPages _pages = null!;
    private bool _isRestoring;

    [Authored]
    public string StageTitleKey { get; set; } = "FightRewardsStageTitle";

    public override bool IsTappedThrough => true;

    /// <summary>
    /// Always true, because a double click on the result of the battle must not dismiss the rewards, too.
    /// </summary>
    public override bool MustBeSeen => true;

    protected FightRewardsContext Fight { get; private set; } = null!;

    protected AppContext App => app;

    protected Teams Teams => teams;

    protected UserInfo User => user;

    protected PlayerManager Player => player;

    protected int DoubleTokens => Fight.FightResultInfo?.DoubleTokens ?? 0;

    protected bool CanWatchChest => _chest.CanBeWatched;

    private AdventureModeData Run => user.AdventureMode;

    private bool CanRestoreHeart => Run.Active && Run.Lives < Storage.AdventureSettings.CountLifes
        && Fight.BattleResult == FightResultType.Victory && battle.FightNumber < Storage.AdventureSettings.MaxMatches
        && Fight.HeartsResurrectAdAllowed;

    protected override void OnOpen(object? context)
    {
        Fight = (FightRewardsContext)context!;
        OnAfterClose = Fight.OnAfterClose;
        _isRestoring = false;
        if (Fight.StageMax > 0)
        {
            SetText(TextRole.StageTitle, Refs.GetPhrase(StageTitleKey).F(Fight.StageNumber + 1, Fight.StageMax));
        }

        Keep(Fight.Rewards, Fight.FightResultInfo?.VideoAdRewards ?? [], Fight.FightResultInfo?.TreasureMapRewards ?? []);

        // The empty state shows words of comfort, which don't fit if the player has left the battle.
        _ = SetState(Fight.HasLeft || kept.Get().Count + Fight.Cards.Count > 0 ? StateRole.Reward : StateRole.EmptyReward);
        this.TellResult(Fight.BattleResult, Fight.HasLeft);
        _chest = new FightVideoChest(app, user, Storage, Fight);
        var page = new ProgressPage(GetInnerRef(InnerRefRole.Quests)!, user, Storage)
        {
            Chest = _chest, OnChest = OnOpenChestClicked, OnHeart = RestoreHeart,
        };
        _pages = new ProgressPages(Refs, Collect, page.Show, Fight.CurrentWidgetIndex);
        OnClick(ButtonRole.Left, () => _pages.Turn(-1));
        OnClick(ButtonRole.Right, () => _pages.Turn(1));
        OnClick(ButtonRole.Close, OnCloseClick);
        OnClick(ButtonRole.Continue, GoOn);
        WhileOpened.Add(Streams.Subscribe(SyncEvent.QuestsUpdated, RebuildPages));
        FillRewards();
        if (!app.IsAdAvail.Value)
        {
            new VideoPlacementNotAvailCommand("duel_double_reward").Send();
        }

        RebuildPages();
    }

    protected abstract void FillRewards();

    protected virtual void OnCloseClick()
    {
        Fight.OnResult?.Invoke(false);
        CloseSelf();
    }

    protected virtual void OnOpenChestClicked() => OfferChest(CloseSelf);

    protected void OfferChest(Action onClose) => _chest.Offer(LootboxWindow.Type.VideoChestOneButton, onClose);

    protected void RebuildPages() => _pages.Rebuild();

    /// <summary>Stores the rewards for the home screen, where they fly to their counters.</summary>
    protected void Keep(params ReadOnlySpan<IReadOnlyList<RewardInfo>> lists)
    {
        kept.Clear();
        foreach (var list in lists)
        {
            kept.Add(list);
        }

        if (DoubleTokens > 0)
        {
            kept.Add(CurrencyType.DoubleToken, -DoubleTokens);
        }
    }

    private void GoOn()
    {
        Fight.OnResult?.Invoke(true);
        if (_chest.CanBeWatched)
        {
            _chest.Offer(LootboxWindow.Type.VideoChestTwoButtons, CloseSelf);
        }
        else
        {
            CloseSelf();
        }
    }

    private void Collect(List<IQuestInfo> items)
    {
        if (_chest.CanBeWatched)
        {
            items.Add(new AdVideoChestQuestInfo(ChestPriority));
        }

        if (CanRestoreHeart)
        {
            items.Add(new HeartsResurrectQuestInfo());
        }

        user.GetQuestsProgress(items);
        user.AdventureCollection.FirstOrDefault()?.GetProgressedAdventureGoalData(items);
        user.ChallengeCollectionData.GetProgressedTasks(items);
    }

    /// <summary>Restores a life in return for watching a video. If there are no videos, the life is free.</summary>
    private void RestoreHeart()
    {
        if (_isRestoring)
        {
            return;
        }

        _isRestoring = true;
        if (!app.IsAdAvail.Value)
        {
            OnHeartWatched(VideoAdResult.Rewarded);
            return;
        }

        AdUtils.PlayVideo(HeartPlacement, OnHeartWatched);
    }

    /// <summary>Gives the player the life unless they have cancelled the video.</summary>
    private void OnHeartWatched(VideoAdResult result)
    {
        var command = new VideoViewedCommand(HeartPlacement, (int)result) { OnError = _ => _isRestoring = false };
        if (result == VideoAdResult.UserCancel)
        {
            _isRestoring = false;
        }
        else
        {
            command.OnSuccess = _ => AddHeart();
        }

        command.Send();
    }

    private void AddHeart()
    {
        _isRestoring = false;
        player.Lifes.Value++;
        if (Run.Active)
        {
            Run.HeartsResurrectCount++;
            Run.Lives++;
            Fight = Fight with { HeartsResurrectAdAllowed = false };
            RebuildPages();
        }
    }
}
