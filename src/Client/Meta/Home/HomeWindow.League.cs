using System.Numerics;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Content.Economy;
using Kesh.Content.Records;

namespace Kesh.Client.Meta.Home;

/// <content>The panel that shows a league and its rewards.</content>
public sealed partial class HomeWindow
{
    /// <summary>Maximum number of marks on the progress bar. A league can have more rewards.</summary>
    private const int MaxSeparatorsCount = 7;

    private readonly List<SeparatorData> _segments = [];

    /// <summary>
    /// Returns the rewards that the player has reached but not taken, starting with the lowest league.
    /// </summary>
    private List<NonTakenRewardInfo> GetNonTakenRewards()
    {
        var found = new List<NonTakenRewardInfo>();
        foreach (var league in Storage.SortedLeagues)
        {
            foreach (var reward in league.RatingRewards)
            {
                if (reward.Rating <= userInfo.RatingMax.Value && !userInfo.CollectedRatingRewards.Contains(reward.Rating))
                {
                    found.Add(new NonTakenRewardInfo(league, reward));
                }
            }
        }

        return found;
    }

    private void UpdateLeaguesPanel()
    {
        var leagues = Storage.SortedLeagues;
        var rating = Math.Clamp(userInfo.RatingMax.Value, 0, leagues[^1].Rating);
        var waiting = GetNonTakenRewards();
        UpdateLeaguesNotification(waiting.Count);
        var pending = waiting.Count > 0 ? waiting[0].Reward : null;
        var league = waiting.Count > 0 ? waiting[0].League : Storage.FindLeagueByRating(rating)!;
        SetText(TextRole.Title, league.Title);
        SetImage(ImageRole.League, league.IconPath);
        if (league.RatingRewards.Count == 0)
        {
            HideLeagueReward();
            return;
        }

        FillSegments(league);
        var (index, progress) = FindProgress(rating);
        if (pending != null)
        {
            index = league.RatingRewards.IndexOf(pending);
        }

        var count = _segments.Count;
        SetProgress(SliderRole.BattleProgress, progress, count);
        var separators = GetContainer(ContainerRole.Separators)!;
        separators.Clear();
        for (int border = 1, left = Math.Min(count - 1, MaxSeparatorsCount); left > 0; border++)
        {
            // If there are too few marks for all borders, skip the border where the bubble is.
            if (border != index + 1 || count - 1 <= MaxSeparatorsCount)
            {
                var mark = separators.AddInstance().Rect!;
                mark.AnchorMin = mark.AnchorMax = new Vector2((float)border / count, 0.5f);
                left--;
            }
        }

        if (index >= count - 1)
        {
            HideLeagueReward();
            return;
        }

        var bubble = GetObject(ObjectRole.Bubble)!;
        bubble.ActiveSelf = true;
        SetState(pending == null ? StateRole.RewardLocked
            : (count - 1) * 0.5f > index ? StateRole.RewardStandard : StateRole.RewardReversed);
        bubble.Rect!.AnchorMin = bubble.Rect.AnchorMax = new Vector2((index + 1f) / count, 0.5f);
        SetState(_segments[index].Role);
        if (_segments[index].Role == StateRole.Emoji)
        {
            ShowEmoji(pending ?? league.RatingRewards.Find(reward => reward.Rating == _segments[index].Max));
        }
    }

    private void FillSegments(Leagues league)
    {
        var rewards = league.RatingRewards;
        _segments.Clear();
        _segments.Add(new SeparatorData(league.GetPrevious()?.Rating ?? 0, rewards[0].Rating, GetRewardStateRole(rewards[0])));
        for (var i = 0; i < rewards.Count; i++)
        {
            _segments.Add(i + 1 < rewards.Count
                ? new SeparatorData(rewards[i].Rating, rewards[i + 1].Rating, GetRewardStateRole(rewards[i + 1]))
                : new SeparatorData(rewards[i].Rating, league.Rating, StateRole.Common));
        }
    }

    /// <summary>
    /// Returns the index of the segment that contains the rating, and the number of filled segments, such as 2.5. A
    /// rating on a border belongs to the higher segment.
    /// </summary>
    private (int Index, float Progress) FindProgress(int rating)
    {
        var (index, progress) = (0, 0f);
        for (var i = 0; i < _segments.Count; i++)
        {
            var (min, max, _) = _segments[i];
            if (min <= rating && rating <= max)
            {
                index = i;
                progress = i + (max > min ? (float)(rating - min) / (max - min) : 0f);
            }
        }

        return (index, rating >= _segments[^1].Max ? _segments.Count : progress);
    }

    private void HideLeagueReward()
    {
        SetState(StateRole.RewardLocked);
        GetObject(ObjectRole.Bubble)!.ActiveSelf = false;
    }

    private void ShowEmoji(Leagues.OnceRewardData? reward)
    {
        if (GetFirstElement(reward) is Bonus.BonusEmoji { EmojiId: { } emoji })
        {
            emoji.InitView(GetInnerRef(InnerRefRole.SelectedEmoji)!, isAlternative: false);
        }
    }

    private void UpdateLeaguesNotification(int count)
    {
        var view = GetInnerRef(InnerRefRole.LeagueNotification)!;
        view.SetState(StateRole.NotificationRed);
        view.SetState(StateRole.NotificationText);
        view.SetState(count > 0 ? StateRole.ShowNotificationBadge : StateRole.HideNotificationBadge);
        view.SetText(TextRole.Notification, count);
    }

    private static StateRole GetRewardStateRole(Leagues.OnceRewardData reward) => GetFirstElement(reward) switch
    {
        Bonus.BonusMoney money => MoneyIdExt.GetMoneyId(money.MoneyType?.Code ?? 0).GetStateRole(),
        Bonus.BonusCard => StateRole.Cards,
        Bonus.BonusLootbox => StateRole.Lootbox,
        Bonus.BonusEmoji => StateRole.Emoji,
        Bonus.BonusAvatar => StateRole.Avatar,
        Bonus.BonusAvatarFrame => StateRole.AvatarFrame,
        _ => StateRole.Gold,
    };

    private static ContentEntity? GetFirstElement(Leagues.OnceRewardData? reward) =>
        reward?.Bonus is { Elements: [var first, ..] } ? first.Data.Data : null;

    /// <summary>A part of a league that ends at a reward or at the end of the league.</summary>
    /// <param name="Min">The rating at its start.</param>
    /// <param name="Max">The rating at its end.</param>
    /// <param name="Role">The state that shows the kind of the reward at its end; Common if there is none.</param>
    private readonly record struct SeparatorData(int Min, int Max, StateRole Role);

    private readonly record struct NonTakenRewardInfo(Leagues League, Leagues.OnceRewardData Reward);
}
