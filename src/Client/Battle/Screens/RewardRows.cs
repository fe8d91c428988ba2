/*
 * Fills rows with battle rewards, one row per source, and puts one small view per reward inside
 * each row. FillWithSources drops sources without rewards and has RewardOrder sort the rest;
 * FillView then draws each reward.
 */
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;

namespace Kesh.Client.Battle.Screens;

/// <summary>Shows the rewards of battles.</summary>
public static class RewardRows
{
    /// <summary>Shows a row for each source that has given rewards.</summary>
    public static void FillWithSources(
        this ContainerView rows, Storage storage, params IEnumerable<(StateRole Source, IReadOnlyList<RewardInfo> Rewards)> sources) =>
        rows.FillWithItems(sources.Where(static source => source.Rewards.Count > 0), (row, source) =>
        {
            _ = row.SetState(source.Source);
            // The ranks are in reverse: gems have the highest index and come first among money,
            // then gold, then tokens. Other currencies get -1 and come last.
            row.GetContainer(ContainerRole.InnerRewards)!.FillWithItems(
                RewardOrder.Sort(source.Rewards, MoneyId.Token, MoneyId.Gold, MoneyId.Gems), (view, reward) => reward.FillView(view, storage));
        });

    public static void FillView(this RewardInfo reward, ReferenceView view, Storage storage)
    {
        var isRating = reward.Type == RewardType.Rating;
        _ = view.SetState(isRating ? StateRole.Rating : reward.MoneyInfo.Type.GetStateRole());
        view.SetAmount(TextRole.Count, reward.Count);
        // A rating has its own money type here, whatever its MoneyInfo says. If the storage knows
        // no type, no click handler is set.
        if (storage.GetMoneyType((int)(isRating ? MoneyId.Rating : reward.MoneyInfo.Type)) is { } money)
        {
            view.OnClick(ButtonRole.MoneyInfo, () => MoneyInfoHelper.ShowMoneyInfo(view, money));
        }
    }
}
