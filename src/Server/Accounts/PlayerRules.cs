using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Text;
using Kesh.Server.Quests;
using Kesh.Server.Seasons;
using Kesh.Server.Shop;

namespace Kesh.Server.Accounts;

/// <summary>The rules for creating players, and for updating them as time passes.</summary>
/// <param name="past">Final rankings of past seasons; null to give no rewards for places.</param>
public sealed class PlayerRules(Storage storage, IPastSeasons? past = null, bool hasTutorial = false) : IPlayerRules
{
    /// <summary>
    /// Tutorial phase of new players on a server without a tutorial. It is higher than any real phase, so the tutorial
    /// counts as finished.
    /// </summary>
    private const int TutorialIsOver = 1000;

    /// <summary>
    /// Minimum number of copies that new players get of the card that they can upgrade. They get more if the upgrade
    /// needs more.
    /// </summary>
    private const int UpgradeCopies = 3;

    private static readonly (MoneyId Currency, int Amount)[] Money = [(MoneyId.Gems, 50), (MoneyId.Gold, 500)];

    public Amf? Refresh(Amf state, DateTimeOffset now)
    {
        FutureMoments.BringBack(state, storage, now);
        if (storage.GameSettings.DefaultBot is { } bot && !storage.Bots.ContainsKey(state.GetInt("botId")))
        {
            // The content no longer has the player's bot. Choose another, because the game couldn't start some battles
            // without one.
            state["botId"] = bot.Id;
        }

        var player = new Player(state, storage);
        var lastDay = state.GetDouble(QuestBook.LastDay);
        new ChangedRecords(player, storage, now).Adapt();
        var seasonEnd = SeasonRules.Refresh(state, storage, now, past);
        player.Regenerate(now);
        var quests = new QuestBook(player, storage);
        quests.Renew(now);
        new ChallengeBook(player, storage).Renew(now);
        new AdventureBook(player, storage).Renew(now);
        quests.CountDay(now);
        new OfferBook(player, storage).Renew(now);
        new DailyOffers(player, storage).Renew(now);
        new Mailbox(player, storage).Renew(now, lastDay);
        Restoration.Tell(player, storage, now);

        // The game shows gifts of communities as new only if it receives this map, even if it is empty.
        _ = player.Map("communityRewards");
        return seasonEnd;
    }

    public Amf? StartGame(Account account, bool isResultComing) => OpenFight.Settle(account, storage, isResultComing);

    public Amf Create(long uid, DateTimeOffset time)
    {
        double now = time.ToUnixTimeSeconds();
        var state = new Amf
        {
            ["uid"] = (int)uid,
            ["name"] = PlayerName.Nameless(uid),
            ["isMusicOn"] = 1,
            ["isSoundOn"] = 1,
            ["tutorialPhaseIndex"] = hasTutorial ? 0 : TutorialIsOver,
            ["fightsCount"] = 0,
            ["winCount"] = 0,
            ["botId"] = storage.GameSettings.DefaultBot?.Id ?? 0,
            ["botLevel"] = storage.GameSettings.DefaultBotLevel?.Id ?? 0,
            ["avatarId"] = storage.GetAvatar(0)?.Id ?? 0,
            ["avatarFrameId"] = storage.GetAvatarFrame(0)?.Id ?? 0,
            ["dailyRewardsId"] = storage.GameSettings.DefaultDailyRewardId?.Id ?? 0,
            ["dailyRewardsIndex"] = 1,
            ["deckIndex"] = 1,
            ["rating"] = 0,
            ["ratingMax"] = 0,
            ["castleLevel"] = 1,
            ["castleExp"] = 0,
            ["registerTime"] = now,
            [PlayedSeason.Time] = now,
            ["values"] = Amf.NewArray(),
        };
        var player = new Player(state, storage);
        AddCards(player);
        AddMoney(player);
        Refresh(state, time);
        new Mailbox(player, storage).Send(Letters.Welcome, time);
        return state;
    }

    /// <summary>Adds the cards of the lowest league, and of the next leagues until a deck is full.</summary>
    private void AddCards(Player player)
    {
        var size = storage.GameSettings.DeckSize;
        player.AddMissingDecks();

        // New players must be able to upgrade a card, because the tutorial asks for it. Choose the cheapest upgrade.
        var upgrade = storage.SortedLeagues.SelectMany(static league => league.Cards).Take(size).Select(id => storage.Cards[id])
            .Where(static card => UpgradeCostOf(card) > 0)
            .MinBy(static card => card.Rarity!.GetUpgradeGoldCost(card.Rarity.StartLevel));
        var given = 0;
        foreach (var league in storage.SortedLeagues)
        {
            if (given >= size)
            {
                return;
            }

            foreach (var card in league.Cards)
            {
                player.AddCards(card, card == upgrade?.Id ? int.Max(UpgradeCopies, UpgradeCostOf(upgrade)) : 1);
                given++;
            }
        }
    }

    /// <summary>Returns the number of copies that a new card's first upgrade needs; 0 if it has no upgrade.</summary>
    private static int UpgradeCostOf(Cards card) => card.Rarity?.GetUpgradeCardCost(card.Rarity.StartLevel) ?? 0;

    /// <summary>Sets the start amount of each currency. Those that grow over time start full.</summary>
    private void AddMoney(Player player)
    {
        foreach (var (_, type) in storage.MoneyTypes)
        {
            var full = type.Behaviour is MoneyType.Regenerative { CapSkill: { } cap } ? player.GetSkill(cap.Code) : 0;
            var given = Money.FirstOrDefault(money => (int)money.Currency == type.Code).Amount;
            player.SetMoney(type.Code, Math.Max(full, given));
        }
    }
}
