using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Quests;
using Kesh.Server.Rewards;
using Kesh.Server.Shop;

namespace Kesh.Server.Commands.Rewards;

/// <summary>Gives players what they get for videos that they have watched to the end.</summary>
internal sealed class VideoCommands(Storage storage)
{
    private const int Watched = 3;

    /// <summary>Time after an offer's end during which its videos still count.</summary>
    private static readonly TimeSpan LongestVideo = TimeSpan.FromMinutes(1);

    public void Register(CommandTable table)
    {
        table.Add("videoViewed", call =>
        {
            if (call.Request.GetInt("status") != Watched)
            {
                return;
            }

            switch (call.Request.GetString("source"))
            {
                case "chest":
                    GiveChest(call);
                    break;
                case "offer":
                    GiveForOffer(call);
                    break;
                case "dailyOffers":
                    RenewDailyOffers(call);
                    break;
                case "PVP" when call.Request["params"].ContainsKey("rating"):
                    DoubleCoopRewards(call);
                    break;
                case "PVP":
                    new FightVideos(call.State, storage).Arm(FightVideos.Duel, call.Now);
                    break;
                case "adventure":
                    new FightVideos(call.State, storage).Arm(FightVideos.Adventure, call.Now);
                    break;
                case "PVPChestWin":
                    GiveFightChest(call, storage.VideoSettings.WinnerChestId, "pvpChestWinOpenTime");
                    break;
                case "PVPChestHelp":
                    GiveFightChest(call, storage.VideoSettings.HelpChestId, "pvpChestHelpOpenTime");
                    break;
                case "questReroll":
                    new QuestBook(new Player(call.State, storage), storage).Reroll(call.Request["params"].GetInt("questId"), call.Now);
                    break;
                case "quest":
                    break;
                default:
                    return;
            }

            // The video also counts for quests. Videos from sources that aren't listed above don't, such as those for a
            // life in an adventure run.
            new QuestBook(new Player(call.State, storage), storage).Count(new Done(TargetQuests.TargetTypesE.ADVIDEO));
        });
        table.Add("videoChestBonusOpen", OpenBonusChest);
    }

    /// <summary>
    /// Gives the gold and the battle pass points of a co-op battle a second time. Its other rewards aren't doubled, nor
    /// is gold for cards that the player didn't need.
    /// </summary>
    private void DoubleCoopRewards(Call call)
    {
        var log = OpenFight.TakeCoopRewards(call.Account) ?? throw new Refusal("NO_REWARD");
        var rewards = new RewardGiver(new Player(call.State, storage), storage, call.Now);
        foreach (var bonus in log.ToList().Where(static entry => entry.GetInt(RewardGiver.InsteadOf) == 0).Select(entry => new Bonus(storage, entry)))
        {
            if (bonus.Data is Bonus.BonusBattlePassPoints or Bonus.BonusMoney { MoneyType.Code: (int)MoneyId.Gold })
            {
                rewards.Give(bonus);
            }
        }

        call.Answer("pvpVideoCounter", "pvpTimeLastResetVideoCounter", "pvpVideoBonusIsActive");
    }

    /// <summary>Gives a chest after a battle. The cooldown runs separately for each kind of chest.</summary>
    private void GiveFightChest(Call call, Lootboxes? chest, string openTime)
    {
        var now = call.Now.ToUnixTimeSeconds();
        if (chest == null || now < call.State.GetDouble(openTime) || OpenFight.WasLeft(call.Account))
        {
            throw new Refusal("NO_REWARD");
        }

        call.State[openTime] = (double)now + storage.VideoSettings.ChestCooldown;
        RewardGiver.Answer(call, new Player(call.State, storage), storage, rewards => rewards.Open(chest));
        call.Answer("pvpChestWinOpenTime", "pvpChestHelpOpenTime");
    }

    private void GiveChest(Call call)
    {
        var (state, settings) = (call.State, storage.VideoSettings);
        var isResting = call.Now.ToUnixTimeSeconds() < state.GetDouble("chestAdResetTime") + settings.ChestCooldown;
        if (isResting || state.GetInt("chestAdProgress") >= settings.ChestProgressLimit || settings.ChestLootbox is not { } chest)
        {
            throw new Refusal("NO_REWARD");
        }

        state["chestAdProgress"] = state.GetInt("chestAdProgress") + 1;
        state["chestAdResetTime"] = (double)call.Now.ToUnixTimeSeconds();
        RewardGiver.Answer(call, new Player(state, storage), storage, rewards => rewards.Open(chest));
        call.Answer("chestAdProgress", "chestAdResetTime");
    }

    /// <summary>
    /// Gives the extra chest after a certain number of the bank's video chests, and starts counting again from 0.
    /// </summary>
    private void OpenBonusChest(Call call)
    {
        var settings = storage.VideoSettings;
        if (call.State.GetInt("chestAdProgress") < settings.ChestProgressLimit || settings.ChestBonusLootbox is not { } chest)
        {
            throw new Refusal("NO_REWARD");
        }

        call.State["chestAdProgress"] = 0;
        RewardGiver.Answer(call, new Player(call.State, storage), storage, rewards => rewards.Open(chest));
    }

    /// <summary>
    /// Gives the reward for watching one of an offer's videos. After the last video, also gives what the offer itself
    /// contains. An offer that has just ended still counts, because the video may have started before the end.
    /// </summary>
    private void GiveForOffer(Call call)
    {
        var (now, asked) = (call.Now.ToUnixTimeSeconds(), call.Request["params"].GetInt("offerId"));
        var player = new Player(call.State, storage);
        var book = new OfferBook(player, storage);
        var (offer, entry) = storage.Offers.Values
            .Where(offer => offer is { TypeIsAd: true, PriceIsAd: true } && (asked == 0 || offer.Id == asked))
            .Select(offer => (Offer: offer, Entry: book.FindRunning(offer.Id, call.Now - LongestVideo)))
            .Where(found => found.Entry is { } entry && entry.GetInt("adCnt") < found.Offer.PriceAsAd!.Value
                && now >= entry.GetDouble("adUpdateTime") + found.Offer.TypeAsAd!.AdCooldown)
            .OrderBy(static found => found.Entry!.GetDouble("duration"))
            .FirstOrDefault();
        if (entry == null)
        {
            throw new Refusal("NO_REWARD");
        }

        entry["adCnt"] = entry.GetInt("adCnt") + 1;
        entry["adUpdateTime"] = (double)now;
        RewardGiver.Answer(call, player, storage, rewards =>
        {
            rewards.Give(offer.TypeAsAd!.BonusId);
            if (entry.GetInt("adCnt") >= offer.PriceAsAd!.Value)
            {
                book.Finish(offer.Id, call.Now);
                rewards.Give(offer.BonusId);
            }
        });
        call.Answer("offers");
    }

    private void RenewDailyOffers(Call call)
    {
        var last = DateTimeOffset.FromUnixTimeSeconds(call.State.GetLong("dailyOffersAdResetTime"));
        if (call.Now - last < storage.OffersSettings.ResetAdCooldown)
        {
            throw new Refusal("TOO_EARLY");
        }

        call.State["dailyOffersAdResetTime"] = (double)call.Now.ToUnixTimeSeconds();
        new DailyOffers(new Player(call.State, storage), storage).DrawAgain(call.Now);
        call.Answer("dailyOffers");
    }
}
