/*
 * Maps the named parts of a snapshot to the code that stores them in the player's data.
 * EsrvUserInfoController goes through All for each snapshot: it calls Apply for a part that is
 * present and, after a change of player, Forget for one that is missing. Single values mostly come
 * from the factories at the end, which supply both actions. Collections have handlers of their own
 * without Forget, so this table leaves them alone when they are missing. Several handlers raise an
 * event after their change, so that subscribers find the new data.
 */
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Core.Time;
using R3;

namespace Kesh.Client.User.Snapshot;

/// <summary>
/// The parts of the server's snapshots and how each is applied. They are always applied in this order, because later
/// parts may need earlier ones.
/// </summary>
/// <remarks>
/// Most single values, such as the rating, have a default. If another player logs in on this device and the server
/// doesn't send such a value, the default replaces the previous player's value.
/// </remarks>
internal static class SnapshotParts
{
    /// <summary>
    /// Keep three dependencies when adding or moving parts. "cards" comes before "decks", because
    /// ApplyCards fills the list with new objects and ApplyDecks looks them up there, adding a card
    /// without its level and count if it finds none. "money" comes before "regeneration", because
    /// the refill starts from the amount and ServerValue that ApplyMoney stores. "skills" also
    /// comes before "regeneration", because the cap of a refill is the value of a skill.
    /// </summary>
    public static readonly SnapshotPart[] All =
    [
        Int("uid", user => user.Id),
        new("name", static (to, value) => to.User.Nick.Value = value.StringValue(), static to => to.User.Nick.Value = ""),
        Flag("isMusicOn", user => user.IsMusicOn, byDefault: true),
        Flag("isSoundOn", user => user.IsSoundOn, byDefault: true),
        Int("tutorialPhaseIndex", user => user.TutorialPhaseIndex),
        Int("fightsCount", user => user.FightsCount),
        Int("winCount", user => user.WinCount),
        Int("winStreak", user => user.WinStreak),
        Int("defeatStreak", user => user.DefeatStreak),
        Int("botId", user => user.BotId),
        Int("botLevel", user => user.BotLevel),
        Time("dailyOffersAdResetTime", user => user.DailyOffersAdResetTime),
        Time("adventureLastRestore", user => user.AdventureLastRestore),
        new("dailyOffers", static (to, value) => to.User.UpdateDailyOffers(value)),
        new("purchasedBankItems", static (to, value) => to.User.UpdatePurchasedBankItems(value)),
        Int("dailyRewardsId", user => user.DailyRewardId, static storage => storage.GameSettings.DefaultDailyRewardId?.Id ?? 0),
        Place("dailyRewardsIndex", user => user.DailyRewardsIndex),
        Int("dailyRewardsLeagueId", user => user.DailyRewardsLeagueId, static _ => -1),
        Time("dailyRewardsTime", user => user.DailyRewardsTime),
        Flag("forceNextFightWithBot", user => user.ForceNextFightWithBot),
        new(
            "deckIndex",
            static (to, value) =>
            {
                // The server counts decks from 1, so 3 selects index 2. Place makes the same shift
                // but raises no event, and here the cards must be announced as changed because
                // another deck is now selected.
                to.User.DeckIndex.Value = value.IntValue() - 1;
                Streams.Raise(SyncEvent.CardsUpdated);
            },
            static to => to.User.DeckIndex.Value = 0),
        Int("rating", user => user.Rating, static storage => storage.BaseSkills[Skill.LeagueRating]),
        Int("ratingMax", user => user.RatingMax, static storage => storage.BaseSkills[Skill.LeagueRatingMax]),
        new("money", HoldingParts.ApplyMoney),
        new("moneyEarned", HoldingParts.ApplyMoneyEarned),
        new("cards", CardParts.ApplyCards),
        new("decks", CardParts.ApplyDecks),
        new("items", HoldingParts.ApplyItems),
        new("leagueRewardsCollected", static (to, value) =>
        {
            // Only the map's keys matter; its values are ignored. If the list holds 1 and 2 and
            // the keys are 2 and 3, then 1 is removed, 2 stays and 3 is added.
            HoldingParts.TakeKeys(to.User.CollectedRatingRewards, value);
            // Raised for each message that has this part, even if the list came out the same.
            Streams.Raise(SyncEvent.CollectedRatingRewardsUpdated);
        }),
        new("battlePassRewardCollected", static (to, value) =>
        {
            // The two tracks arrive as separate maps inside one value. If one of them is missing,
            // TakeKeys treats it as empty and clears its list. Both lists are brought up to date
            // before the single event.
            HoldingParts.TakeKeys(to.User.CollectedBattlePassRewards, value, "free");
            HoldingParts.TakeKeys(to.User.CollectedBattlePassPremiumRewards, value, "premium");
            Streams.Raise(SyncEvent.CollectedBattlePassRewardsUpdated);
        }),
        new("skills", static (to, value) =>
        {
            foreach (var (code, part) in value.Content)
            {
                // The server sends only what the player has on top of the base value, so a sent 5
                // with a base of 100 is stored as 105. The base is added to the sent number and
                // not to the stored one, so applying the same snapshot twice gives the same
                // result. Skills that the message doesn't name keep their values.
                to.User.GetSkill(code).Value = part.IntValue() + to.Storage.BaseSkills[code];
            }
        }),
        new("regeneration", static (to, value) =>
        {
            // Only the currencies are read from this part, and without them no refill is
            // restarted.
            if (value.ContainsKey("money"))
            {
                foreach (var (code, start) in value["money"].Content)
                {
                    // The sent time is when the current refill began, not when it ends. Start
                    // ignores currencies that don't refill, so no check is needed here.
                    to.Refill.Start(code.ToInt(), DateTimeUtils.CreateFromUnixTime(start.DoubleValue()));
                }
            }
        }),
        new("lootboxCooldown", static (to, value) =>
        {
            // The message is the full list of cooldowns, so a lootbox that it leaves out no longer
            // has one.
            to.User.LootboxCooldown.Clear();
            foreach (var (id, end) in value.Content)
            {
                // Stores the moment when the cooldown ends, sent in Unix seconds, not the time
                // that is left.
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
        new("questTypeResetTime", static (to, value) => to.User.UpdateQuestResetTime(value)),
        new("quests", static (to, value) => to.User.UpdateQuests(value)),
        new("offers", static (to, value) => to.User.UpdateOffers(value)),
        Int("castleLevel", user => user.CastleLevel),
        Int("castleExp", user => user.CastleExperience),
        new("appRateTime", static (to, value) =>
        {
            to.User.AppRateTime = DateTimeUtils.CreateFromUnixTime(value.DoubleValue());
            // These two values lie beside "appRateTime" in the snapshot, not inside it, and are
            // read only when that part is present. If one is missing, the current value serves as
            // the default and stays.
            to.User.AppRateShown = to.Snapshot.GetInt("appRateShown", to.User.AppRateShown);
            to.User.AppRate = to.Snapshot.GetInt("appRate", to.User.AppRate);
        }),
        Int("paymentsCount", user => user.TotalPaymentsCount),
        Time("battlePassLastSeasonTime", user => user.BattlePassLastSeasonTime),
        Int("battlePassLastSeasonId", user => user.BattlePassLastSeasonId),
        new("battlePassLastSeasonReward", static (to, value) => to.User.UpdateLastBattlePassSeasonReward(value)),
        new("mail", static (to, value) => to.User.UpdateMailBox(value)),
        new("adventures", static (to, value) => to.User.UpdateAdventureCollection(value)),
        new("challenges", static (to, value) => to.User.ChallengeCollectionData.UpdateChallengeCollection(value, doDispatch: true)),
        new("bankChests", static (to, value) => to.User.UpdateBankChests(value, isPurchasedNow: false)),
        new("values", static (to, value) => to.User.UpdateKeyValue(value)),
        Int("seasonLastRating", user => user.SeasonLastRating),
        Int("seasonLastRatingMax", user => user.SeasonLastRatingMax),
        Int("seasonBestRating", user => user.SeasonBestRating),
        Int("flawlessFightsCount", user => user.FlawlessFightsCount),
        new("fightUsedCardsInfo", static (to, value) =>
        {
            // Cleared first, so that counts of cards missing from the message don't survive from
            // an earlier snapshot.
            to.User.CardsUsage.Clear();
            foreach (var (id, count) in value.Content)
            {
                to.User.CardsUsage[id.ToInt()] = count.IntValue();
            }
        }),
        new("bankPending", HoldingParts.ApplyPendingPurchases),
        new("communityRewards", HoldingParts.ApplyCommunities),
        new("emoji", AppearanceParts.ApplyEmoji),
        new("emojiDeck", AppearanceParts.ApplyEmojiDeck),
        Look("avatarId", user => user.Avatar, static (storage, id) => storage.GetAvatar(id)),
        Look("lastAvatarId", user => user.LastAvatar, static (storage, id) => storage.GetAvatar(id)),
        Look("avatarFrameId", user => user.AvatarFrame, static (storage, id) => storage.GetAvatarFrame(id)),
        Look("lastAvatarFrameId", user => user.LastAvatarFrame, static (storage, id) => storage.GetAvatarFrame(id)),
        new("avatars", static (to, value) =>
        {
            // The content's avatars are passed along with the sent value, so this needs the
            // storage as well as the player.
            AppearanceParts.TakeExpiries(to.User.AvailableAvatarsExpireDates, to.Storage.Avatars.Values, value);
            Streams.Raise(SyncEvent.AvailableAvatarsUpdated);
        }),
        new("avatarFrames", static (to, value) =>
        {
            AppearanceParts.TakeExpiries(to.User.AvailableAvatarsFramesExpireDates, to.Storage.AvatarFrames.Values, value);
            Streams.Raise(SyncEvent.AvailableAvatarsFramesUpdated);
        }),
    ];

    /// <summary>
    /// The property is looked up through a function each time, because the table is built once,
    /// before any player is known. The default is also computed only when Forget runs, so it can
    /// come from the content in use at that moment. Without byDefault it is 0: "botId" falls back
    /// to 0, but "dailyRewardsLeagueId" to -1.
    /// </summary>
    private static SnapshotPart Int(string key, Func<UserInfo, ReactiveProperty<int>> of, Func<Storage, int>? byDefault = null) => new(
        key, (to, value) => of(to.User).Value = value.IntValue(), to => of(to.User).Value = byDefault?.Invoke(to.Storage) ?? 0);

    /// <summary>Creates the part for an index that the server counts from 1 and the game from 0.</summary>
    private static SnapshotPart Place(string key, Func<UserInfo, ReactiveProperty<int>> of) =>
        new(key, (to, value) => of(to.User).Value = value.IntValue() - 1, to => of(to.User).Value = 0);

    /// <summary>
    /// Flags arrive as numbers, and any number except 0 means true. Music and sound pass byDefault:
    /// true, so that they are on again for a new player whose snapshot doesn't mention them.
    /// </summary>
    private static SnapshotPart Flag(string key, Func<UserInfo, ReactiveProperty<bool>> of, bool byDefault = false) =>
        new(key, (to, value) => of(to.User).Value = value.IntValue() != 0, to => of(to.User).Value = byDefault);

    /// <summary>Creates the part for a time, which the server sends in Unix seconds.</summary>
    private static SnapshotPart Time(string key, Func<UserInfo, ReactiveProperty<DateTime>> of) => new(
        key, (to, value) => of(to.User).Value = DateTimeUtils.CreateFromUnixTime(value.DoubleValue()),
        to => of(to.User).Value = DateTime.MinValue);

    /// <summary>
    /// Creates the part for an avatar or a frame. If the content doesn't know the id, the default avatar or frame is
    /// used.
    /// </summary>
    private static SnapshotPart Look(string key, Func<UserInfo, ReactiveProperty<IAvatarPart?>> of, Func<Storage, int, IAvatarPart?> find) =>
        new(key, (to, value) => of(to.User).Value = find(to.Storage, value), to => of(to.User).Value = null);
}
