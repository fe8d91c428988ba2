using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Core.Time;
using R3;

namespace Kesh.Client.User.Snapshot;

/// <summary>
/// The parts of the player's state that the server tells, and where each goes. They are applied in this order, whatever
/// theirs in the message: later ones may need what earlier ones set.
/// </summary>
internal static class SnapshotParts
{
    public static readonly (string Key, Action<SnapshotTarget, Amf> Apply)[] All =
    [
        Int("uid", user => user.Id),
        ("name", static (to, value) => to.User.Nick.Value = value.StringValue()),
        Flag("isMusicOn", user => user.IsMusicOn),
        Flag("isSoundOn", user => user.IsSoundOn),
        Int("tutorialPhaseIndex", user => user.TutorialPhaseIndex),
        Int("fightsCount", user => user.FightsCount),
        Int("winCount", user => user.WinCount),
        Int("winStreak", user => user.WinStreak),
        Int("defeatStreak", user => user.DefeatStreak),
        Int("botId", user => user.BotId),
        Int("botLevel", user => user.BotLevel),
        Time("dailyOffersAdResetTime", user => user.DailyOffersAdResetTime),
        Time("adventureLastRestore", user => user.AdventureLastRestore),
        ("dailyOffers", static (to, value) => to.User.UpdateDailyOffers(value)),
        ("purchasedBankItems", static (to, value) => to.User.UpdatePurchasedBankItems(value)),
        Int("dailyRewardsId", user => user.DailyRewardId),
        Place("dailyRewardsIndex", user => user.DailyRewardsIndex),
        Int("dailyRewardsLeagueId", user => user.DailyRewardsLeagueId),
        Time("dailyRewardsTime", user => user.DailyRewardsTime),
        Flag("forceNextFightWithBot", user => user.ForceNextFightWithBot),
        ("deckIndex", static (to, value) =>
        {
            to.User.DeckIndex.Value = value.IntValue() - 1;
            Streams.Raise(SyncEvent.CardsUpdated);
        }),
        Int("rating", user => user.Rating),
        Int("ratingMax", user => user.RatingMax),
        ("money", HoldingParts.ApplyMoney),
        ("moneyEarned", HoldingParts.ApplyMoneyEarned),
        ("cards", CardParts.ApplyCards),
        ("decks", CardParts.ApplyDecks),
        ("items", HoldingParts.ApplyItems),
        ("leagueRewardsCollected", static (to, value) =>
        {
            HoldingParts.TakeKeys(to.User.CollectedRatingRewards, value);
            Streams.Raise(SyncEvent.CollectedRatingRewardsUpdated);
        }),
        ("battlePassRewardCollected", static (to, value) =>
        {
            HoldingParts.TakeKeys(to.User.CollectedBattlePassRewards, value, "free");
            HoldingParts.TakeKeys(to.User.CollectedBattlePassPremiumRewards, value, "premium");
            Streams.Raise(SyncEvent.CollectedBattlePassRewardsUpdated);
        }),
        ("skills", static (to, value) =>
        {
            foreach (var (code, part) in value.Content)
            {
                to.User.GetSkill(code).Value = part.IntValue() + to.Storage.BaseSkills[code];
            }
        }),
        ("regeneration", static (to, value) =>
        {
            if (value.ContainsKey("money"))
            {
                foreach (var (code, start) in value["money"].Content)
                {
                    to.Refill.Start(code.ToInt(), DateTimeUtils.CreateFromUnixTime(start.DoubleValue()));
                }
            }
        }),
        ("lootboxCooldown", static (to, value) =>
        {
            to.User.LootboxCooldown.Clear();
            foreach (var (id, end) in value.Content)
            {
                to.User.LootboxCooldown[id.ToInt()] = DateTimeUtils.CreateFromUnixTime(end.DoubleValue());
            }

            Streams.Raise(UiEvent.LootboxCooldownUpdated);
        }),
        Time("registerTime", user => user.RegisterTime),
        Time("chestAdResetTime", user => user.ChestAdResetTime),
        Int("chestAdProgress", user => user.ChestAdProgress),
        Time("pvpChestWinOpenTime", user => user.PvpChestWinOpenTime),
        Time("pvpChestHelpOpenTime", user => user.PvpChestHelpOpenTime),
        Int("pvpChestHelpCounter", user => user.PvpChestHelpCounter),
        ("questTypeResetTime", static (to, value) => to.User.UpdateQuestResetTime(value)),
        ("quests", static (to, value) => to.User.UpdateQuests(value)),
        ("offers", static (to, value) => to.User.UpdateOffers(value)),
        Int("castleLevel", user => user.CastleLevel),
        Int("castleExp", user => user.CastleExperience),
        ("appRateTime", static (to, value) =>
        {
            to.User.AppRateTime = DateTimeUtils.CreateFromUnixTime(value.DoubleValue());
            to.User.AppRateShown = to.Snapshot.GetInt("appRateShown", to.User.AppRateShown);
            to.User.AppRate = to.Snapshot.GetInt("appRate", to.User.AppRate);
        }),
        Int("paymentsCount", user => user.TotalPaymentsCount),
        Time("battlePassLastSeasonTime", user => user.BattlePassLastSeasonTime),
        Int("battlePassLastSeasonId", user => user.BattlePassLastSeasonId),
        ("battlePassLastSeasonReward", static (to, value) => to.User.UpdateLastBattlePassSeasonReward(value)),
        ("mail", static (to, value) => to.User.UpdateMailBox(value)),
        ("adventures", static (to, value) => to.User.UpdateAdventureCollection(value)),
        ("challenges", static (to, value) => to.User.ChallengeCollectionData.UpdateChallengeCollection(value, doDispatch: true)),
        ("bankChests", static (to, value) => to.User.UpdateBankChests(value, isPurchasedNow: false)),
        ("values", static (to, value) => to.User.UpdateKeyValue(value)),
        Int("seasonLastRating", user => user.SeasonLastRating),
        Int("seasonLastRatingMax", user => user.SeasonLastRatingMax),
        Int("seasonBestRating", user => user.SeasonBestRating),
        Int("flawlessFightsCount", user => user.FlawlessFightsCount),
        ("fightUsedCardsInfo", static (to, value) =>
        {
            to.User.CardsUsage.Clear();
            foreach (var (id, count) in value.Content)
            {
                to.User.CardsUsage[id.ToInt()] = count.IntValue();
            }
        }),
        ("bankPending", HoldingParts.ApplyPendingPurchases),
        ("communityRewards", HoldingParts.ApplyCommunities),
        ("emoji", AppearanceParts.ApplyEmoji),
        ("emojiDeck", AppearanceParts.ApplyEmojiDeck),
        ("avatarId", static (to, value) => to.User.Avatar.Value = to.Storage.GetAvatar(value)),
        ("lastAvatarId", static (to, value) => to.User.LastAvatar.Value = to.Storage.GetAvatar(value)),
        ("avatarFrameId", static (to, value) => to.User.AvatarFrame.Value = to.Storage.GetAvatarFrame(value)),
        ("lastAvatarFrameId", static (to, value) => to.User.LastAvatarFrame.Value = to.Storage.GetAvatarFrame(value)),
        ("avatars", static (to, value) =>
        {
            AppearanceParts.TakeExpiries(to.User.AvailableAvatarsExpireDates, to.Storage.Avatars.Values, value);
            Streams.Raise(SyncEvent.AvailableAvatarsUpdated);
        }),
        ("avatarFrames", static (to, value) =>
        {
            AppearanceParts.TakeExpiries(to.User.AvailableAvatarsFramesExpireDates, to.Storage.AvatarFrames.Values, value);
            Streams.Raise(SyncEvent.AvailableAvatarsFramesUpdated);
        }),
    ];

    private static (string Key, Action<SnapshotTarget, Amf> Apply) Int(string key, Func<UserInfo, ReactiveProperty<int>> of) =>
        (key, (to, value) => of(to.User).Value = value.IntValue());

    /// <summary>Counted from 1 on the wire.</summary>
    private static (string Key, Action<SnapshotTarget, Amf> Apply) Place(string key, Func<UserInfo, ReactiveProperty<int>> of) =>
        (key, (to, value) => of(to.User).Value = value.IntValue() - 1);

    private static (string Key, Action<SnapshotTarget, Amf> Apply) Flag(string key, Func<UserInfo, ReactiveProperty<bool>> of) =>
        (key, (to, value) => of(to.User).Value = value.IntValue() != 0);

    /// <summary>Unix seconds on the wire.</summary>
    private static (string Key, Action<SnapshotTarget, Amf> Apply) Time(string key, Func<UserInfo, ReactiveProperty<DateTime>> of) =>
        (key, (to, value) => of(to.User).Value = DateTimeUtils.CreateFromUnixTime(value.DoubleValue()));
}
