/*
 * Adds an optional video bonus to the rewards that the base window handles. A press on the button
 * runs WatchAd, whose video ends in OnWatched; this reports the outcome with a VideoViewedCommand.
 * Only a rewarded video whose command succeeds leads to Double, which redraws the rewards and
 * raises events for the extra amounts. Otherwise Allow makes the button usable again. Fill draws
 * the list both before and after doubling, and differs only in how it shows the battle's rewards.
 */
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Shows the rewards of a co-op battle. The player can double the gold and the battle pass points by watching a video.
/// </summary>
[UiScreen(ScreenType.FightRewardsCoop)]
public sealed class FightRewardsCoopWindow(
    AppContext app, Teams teams, UserInfo user, FightRewardStorage kept, PlayerManager player, BattleContext battle)
    : BaseFightRewardsWindow(app, teams, user, kept, player, battle)
{
    private const string VideoPlacement = "duel_double_reward";

    /// <summary>
    /// Set from the press on the button until the video or its command fails. After a success it
    /// stays set until the window is opened again, so the bonus can be asked for only once per
    /// opening.
    /// </summary>
    private bool _isWatching;

    protected override void OnOpen(object? context)
    {
        base.OnOpen(context);
        _isWatching = false;
        OnClick(ButtonRole.WatchAd, WatchAd);
        WhileOpened.Add(AdUtils.BindVideoButtonState(App, GetButton(ButtonRole.WatchAd)!));
        _ = SetState(StateRole.Reset);
        // Without gold or tokens a video would double nothing, so the window goes straight to the
        // state that follows a video.
        if (!Fight.Rewards.Any(IsDoubled))
        {
            _ = SetState(StateRole.Watched);
        }
    }

    protected override void FillRewards() => Fill((view, reward) =>
    {
        reward.FillView(view, Storage);
        view.SetAmount(TextRole.MoneyCount, reward.Count);
    });

    private void Fill(Action<ReferenceView, RewardInfo> show)
    {
        var rewards = GetContainer(ContainerRole.Rewards)!;
        rewards.Node.ActiveSelf = Fight.Rewards.Count + Fight.Cards.Count > 0;
        rewards.FillWithItems(Fight.Rewards, show);
        // The cards are added behind the rewards; without keepItems they would replace them. The
        // fill above does replace old items, which lets Double call this method again.
        rewards.FillWithItems(Fight.Cards, static (view, won) =>
        {
            // Without compensation, the text is the plain count, such as ×5. With 200 gold as
            // compensation and a RealCount of 3, it is ×3 followed by the gold glyph and 200; with
            // a RealCount of 0, only the glyph and 200 remain.
            var (cards, instead) = (won.DataAs<Bonus.BonusCard>()!, won.CompensationCollection?[0]);
            var card = cards.CardId!;
            view.SetState(card.Rarity!.GetStateRole());
            view.SetImage(ImageRole.Icon, card.AvatarSq);

            // Instead of copies that the player doesn't need, they get gold.
            view.SetText(
                TextRole.MoneyCount,
                instead?.DataAs<Bonus.BonusMoney>()?.MoneyType is not { } money ? $"×{won.Count}"
                : cards.RealCount > 0 ? $"×{cards.RealCount} {money.GetGlyphId()} {instead.Count}" : $"{money.GetGlyphId()} {instead.Count}");
            view.OnClick(ButtonRole.MoneyInfo, () => card.ShowPopup(showTopPanel: false));
        }, keepItems: true);
    }

    /// <summary>
    /// Decides both whether a video is offered and which amounts are shown doubled. The cases in
    /// Double must cover the same money types, or the window would show an amount that no event
    /// adds.
    /// </summary>
    private static bool IsDoubled(RewardInfo reward) => reward is { Type: RewardType.Money, MoneyInfo.Type: MoneyId.Token or MoneyId.Gold };

    private void WatchAd()
    {
        if (_isWatching)
        {
            return;
        }

        _isWatching = true;
        AdUtils.PlayVideo(VideoPlacement, OnWatched);
    }

    private void OnWatched(VideoAdResult result)
    {
        PopupAlertWindow.ShowVideoErrorNotificationIfNeeded(result, Storage);
        // The command is sent for failed videos too, but only a rewarded one gets a success
        // handler.
        var command = new VideoViewedCommand("PVP", (int)result, new Dictionary<string, object> { ["rating"] = Teams.SelfInitialRating })
        {
            OnError = _ => Allow(),
        };
        if (result == VideoAdResult.Rewarded)
        {
            // Set before the server answers. If the command fails, Allow returns to the Watchable
            // state.
            _ = SetState(StateRole.Watched);
            command.OnSuccess = Double;
        }
        else
        {
            Allow();
        }

        command.Send();
    }

    private void Allow()
    {
        _isWatching = false;
        _ = SetState(StateRole.Watchable);
    }

    /// <summary>Doubles the gold and the points. Called when the server has confirmed this.</summary>
    private void Double(Amf reply)
    {
        User.DuelVideoBonus.Parse(reply["data"]);
        User.AdventureVideoBonus.Parse(reply["data"]);
        Keep(Fight.Rewards);
        Fill(ShowDoubled);
        // The events carry only the extra share: for 50 gold the window shows +100, but 50 is
        // raised here. The rewards' own counts stay unchanged.
        foreach (var reward in Fight.Rewards)
        {
            switch (reward)
            {
                case { Type: RewardType.Money, MoneyInfo.Type: MoneyId.Token }:
                    Streams.Raise(UiEvent.ClientHandlerAddUserBattlePassScoreIgnoreCap, reward.Count);
                    break;
                case { Type: RewardType.Money, MoneyInfo.Type: MoneyId.Gold }:
                    Streams.Raise(UiEvent.ClientHandlerAddUserGold, reward.Count);
                    break;
            }
        }
    }

    private void ShowDoubled(ReferenceView view, RewardInfo reward)
    {
        reward.FillView(view, Storage);
        // Rewards of other kinds also get the plus sign, but keep their single count.
        view.SetText(TextRole.MoneyCount, $"+{new Amount(IsDoubled(reward) ? 2 * reward.Count : reward.Count)}");
    }
}
