/*
 * Shows a chest as a list of rewards and, after a battle, trades it for a watched video. OnOpen
 * lets the base class set up the context and the price, then fills the window through ShowOpened,
 * from the log of rewards received, or ShowClosed, from the drop line of a league or the rewards
 * of a leaderboard place. For an ordinary chest the purchase button follows the base class. For a
 * video chest it only closes the window, while the video button runs OnAdVideoWatch,
 * OnVideoWatched and, once the server has replied, ShowReward.
 */
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using static Kesh.Content.Economy.Bonus;

namespace Kesh.Client.Meta.Rewards.Chests;

/// <summary>
/// Shows what a chest can contain, or what was in it. After a battle, players can get a chest here by watching a video.
/// </summary>
// The window itself doesn't have the states below. Its code uses them for the info bubble that it opens.
[UiScreen(ScreenType.Lootbox), MayLack(StateRole.ArrowBottom, StateRole.ArrowLeft)]
public sealed class LootboxWindow(UserInfo userInfo, FeatureNotice notice, RewardShower rewards) : LootboxPurchasableWindow(userInfo, notice)
{
    private const string VideoPlacement = "ad_chest_fight";

    /// <summary>
    /// Common is 0, so a context that doesn't set the type gets the ordinary purchase button and no
    /// video handler.
    /// </summary>
    public enum Type { Common = 0, VideoChestOneButton = 1, VideoChestTwoButtons = 2 }

    protected override void OnOpen(object? context)
    {
        // Must come before base.OnOpen, which already sets states for the price that a later reset
        // could undo.
        SetState(StateRole.Reset);
        base.OnOpen(context);
        SetState(LootboxContext.Type switch
        {
            Type.VideoChestOneButton => StateRole.AdChestViewOnly,
            Type.VideoChestTwoButtons => StateRole.AdChestBoth,
            _ => StateRole.CommonChest,
        });
        if (LootboxContext.IsBattlePass)
        {
            // The context holds fixed values such as HasPremium and LineUnlocked. Closing on a
            // change keeps the window from showing outdated ones.
            WhileOpened.Add(Streams.Subscribe<DateTime>(SyncEvent.BattlePassChanged, _ => CloseSelf()));
        }

        SetTextValues(TextRole.Ok, "");
        LootboxContext.Lootbox?.FillView(GetInnerRef(InnerRefRole.ChestItem)!, isOpened: true);
        if (LootboxContext.IsOpened)
        {
            ShowOpened();
        }
        else
        {
            ShowClosed();
        }

        // Runs after base.OnOpen so that this text replaces a price written there. The button
        // keeps its handler, which closes the window if the context has no item.
        if (LootboxContext.ForceOkButton)
        {
            SetState(StateRole.PriceReal);
            SetState(StateRole.Info);
            SetText(TextRole.Price, Storage.GetPhrase("Popup_Message_tmp_01"));
        }

        if (LootboxContext.Type != Type.Common)
        {
            OnClick(ButtonRole.Video, OnAdVideoWatch);
        }

        LayoutUtils.MarkLayoutForRebuild(Node);
    }

    protected override void SetPriceIcon(MoneyType moneyType) => SetState(moneyType.GetPriceStateRole());

    protected override void SetMoneyEnoughState(bool isEnough) => SetState(isEnough ? StateRole.Enough : StateRole.NotEnough);

    protected override void OnPurchaseClick(LootboxWindowContext context)
    {
        if (context.Type == Type.Common)
        {
            base.OnPurchaseClick(context);
        }
        else
        {
            CloseSelf();
        }
    }

    private void ShowOpened()
    {
        SetState(StateRole.Short);
        SetState(StateRole.Opened);
        SetText(TextRole.Title, LootboxContext.Lootbox?.Title);
        // This local hides the RewardShower of the same name from the constructor. ShowClosed does
        // the same.
        var rewards = GetContainer(ContainerRole.Rewards)!;
        rewards.Clear();
        foreach (var entry in LootboxContext.BonusLog?.ToList() ?? [])
        {
            // Takes cardId if it is positive, otherwise unitId. An entry with cardId 0 and unitId
            // 12 shows card 12; if neither is positive, the entry is read as a bonus below.
            if ((entry.GetInt("cardId") is > 0 and var known ? known : entry.GetInt("unitId")) is > 0 and var cardId)
            {
                var view = rewards.AddReferenceView();
                view.SetState(StateRole.Cards);
                view.SetText(TextRole.Count, entry.GetInt("count"));
                // A card that the content doesn't contain keeps its view and count, but its
                // details aren't filled in.
                if (Storage.Cards.TryGetValue(cardId, out var card))
                {
                    card.FillView(view, avatarSq: false);
                }

                continue;
            }

            // Bonuses of other kinds, and money or emoji without a type or id, add no view.
            switch (new Bonus(Storage, entry).Data)
            {
                case BonusMoney { MoneyType: { } type } money:
                    var pile = rewards.AddReferenceView();
                    pile.SetState(StateRole.Money);
                    pile.SetImage(ImageRole.Money, type.IconPile);
                    pile.SetAmount(TextRole.Count, money.Money);
                    break;
                case BonusEmoji { EmojiId: { } emoji }:
                    FillEmoji(rewards.AddReferenceView(), emoji);
                    break;
            }
        }
    }

    private void ShowClosed()
    {
        SetState(StateRole.Closed);
        if (LootboxContext.ItemToPurchase == null)
        {
            SetState(StateRole.Info);
        }

        SetState(LootboxContext.IsShort ? StateRole.Short : StateRole.Long);
        // Comes after the choice between short and long, because an unlocked line sets the short
        // state even if the context asked for the long one.
        ShowLine();
        SetText(TextRole.Title, LootboxContext.TitlePhrase is { Length: > 0 } phrase ? Storage.GetPhrase(phrase) : LootboxContext.Lootbox?.Title);
        SetText(TextRole.League, LootboxContext.League?.Title ?? "");
        // Null if the chest is missing or has no line for this league. The contents are then empty
        // and the info button is hidden.
        var drop = LootboxContext.Lootbox?.DropCards.Find(line => line.LeagueId == LootboxContext.League);
        if (LootboxContext.RatingTable is { } places)
        {
            places.FillView(GetInnerRef(InnerRefRole.ChestItem)!);
            var rewards = places.Bonus?.Elements.ConvertAll(static element => element.Data) ?? [];
            // A place can award a chest among other rewards. The first one supplies the cards and
            // money, taken for the player's own league instead of the one in the context, and they
            // are listed together with the place's other rewards.
            var chest = rewards.Select(static reward => reward.Data).OfType<BonusLootbox>().FirstOrDefault()?.LootboxId;
            drop = chest?.DropCards.Find(line => line.LeagueId == Storage.FindMyLeague(UserInfo));
            FillContents(drop?.SortedCards ?? [], drop?.Money ?? [], rewards);
        }
        else
        {
            FillContents(drop?.SortedCards ?? [], drop?.Money ?? [], drop?.Bonus ?? []);
        }

        var hasChances = drop != null && !LootboxContext.HiddenInfoButton;
        SetState(hasChances ? StateRole.VisibleInfoButton : StateRole.HiddenInfoButton, quietly: true);
        if (hasChances)
        {
            OnClick(ButtonRole.Info, () => new SimpleInfoBubbleContext
            {
                Screen = ScreenType.PercentageInfoBubble,
                States = [StateRole.ArrowBottom, StateRole.ArrowLeft],
                Anchor = GetObject(ObjectRole.BubbleAnchor)?.Rect,
                Rewards = drop,
            }.Open());
        }
    }

    /// <summary>Shows a lock if the chest needs the premium pass and the player doesn't have it.</summary>
    private void ShowLine()
    {
        if (LootboxContext.IsPremium)
        {
            // Without the premium pass the lock wins, even if the line itself is unlocked.
            SetState(!LootboxContext.HasPremium ? StateRole.Locked : LootboxContext.LineUnlocked ? StateRole.Short : StateRole.Unlocked);
            return;
        }

        if (LootboxContext.LineUnlocked)
        {
            SetState(StateRole.Short);
        }

        SetState(StateRole.Unlocked);
    }

    /// <summary>
    /// Merges the chest's own cards and money with the rewards of matching kinds. Rewards of kinds
    /// not picked out here, such as a nested chest, are left out.
    /// </summary>
    private void FillContents(IEnumerable<IRandomCard> cards, IEnumerable<Money> money, IReadOnlyCollection<Bonus> rewards)
    {
        GetContainer(ContainerRole.Items)!.FillWithItems(cards.Concat(rewards.Select(static reward => reward.Data).OfType<BonusCard>()), FillCard);
        var amounts = money.Select(static price => (price.Data.MoneyType, price.Data.Money))
            .Concat(rewards.Select(static reward => reward.Data).OfType<BonusMoney>().Select(static won => (won.MoneyType, won.Money)));
        var row = GetContainer(ContainerRole.Money)!;
        row.FillWithItems(amounts, static (view, amount) => FillMoney(view, amount.MoneyType, amount.Money));
        // The money fill starts the row afresh, and keepItems makes the next two add to it. Two
        // amounts, one item and one emoji give four views; without keepItems, only the last fill
        // would remain.
        row.FillWithItems(rewards.Select(static reward => (reward.Data as BonusItem)?.ItemId).OfType<Item>(), FillItem, keepItems: true);
        row.FillWithItems(
            rewards.Select(static reward => (reward.Data as BonusEmoji)?.EmojiId).OfType<Emoji>(), FillEmoji, keepItems: true);
    }

    private void OnAdVideoWatch() => AdUtils.PlayVideo(VideoPlacement, OnVideoWatched);

    private void OnVideoWatched(VideoAdResult result)
    {
        PopupAlertWindow.ShowVideoErrorNotificationIfNeeded(result, Storage);
        // Sent for every result, including a failed video, so the server learns of each. A battle
        // that was lost and a null IsAfterWon both count as help.
        var command = new VideoViewedCommand(LootboxContext.IsAfterWon == true ? "PVPChestWin" : "PVPChestHelp", (int)result);
        if (result == VideoAdResult.Rewarded)
        {
            // Copied now because the reply comes later, when LootboxContext may belong to another
            // opening. The handler must be set before the command is sent.
            var chest = LootboxContext.Lootbox?.Id ?? 0;
            command.OnSuccess = reply => ShowReward(reply, chest);
        }

        command.Send();
    }

    private void ShowReward(Amf reply, int chest)
    {
        var (data, bonuses) = (reply["data"], UserInfo.TakeRewards(reply));
        // Only the times present in the reply are updated, from Unix time. A missing key leaves
        // the player's current value.
        foreach (var (key, time) in new[]
                 {
                     ("pvpChestWinOpenTime", UserInfo.PvpChestWinOpenTime), ("pvpChestHelpOpenTime", UserInfo.PvpChestHelpOpenTime),
                 })
        {
            if (data.ContainsKey(key))
            {
                time.Value = DateTimeUtils.CreateFromUnixTime(data.GetDouble(key));
            }
        }

        var reward = new RewardContext(bonuses, Storage) { LootboxId = chest, OnClose = static () => ScreenType.Lootbox.Close() };
        // The window can be gone by the time the server replies. The rewards then go through
        // RewardShower instead of opening directly.
        if (IsDestroyed)
        {
            rewards.Show(reward);
        }
        else
        {
            // Don't wait until the player is at home. This window also offers chests after a battle, and their rewards
            // must appear at once.
            ScreenType.Reward.Open(reward);
        }
    }
}
