using System.Globalization;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Quests;

namespace Kesh.Server.Rewards;

/// <summary>
/// Gives players the rewards that the content describes, and keeps a log from which the game shows them. The log
/// contains what the player really got, because some rewards are random and money beyond the player's limit isn't
/// added.
/// </summary>
internal sealed class RewardGiver(Player player, Storage storage, DateTimeOffset now)
{
    /// <summary>Maximum nesting depth of bundles and chests. Guards against a bundle that contains itself.</summary>
    private const int MaxNesting = 8;

    /// <summary>
    /// Key of an entry in the log for the card whose unneeded copies the entry replaces. Other entries don't have it.
    /// </summary>
    public const string InsteadOf = "compensationCardId";

    private int _depth;

    /// <summary>Number of chests that are being opened. A chest can contain another one.</summary>
    private int _openChests;
    private bool _isLetter;

    /// <summary>Whether the rewards are only drawn. The player may need other cards when they get them.</summary>
    private bool _isDrawing;
    private bool _leavesChestsClosed;

    /// <summary>League that decides what the open chest contains; null for the player's own league.</summary>
    private Leagues? _chestLeague;

    private Leagues? League => _chestLeague ?? storage.FindMyLeague(player);

    /// <summary>
    /// What has been given. The keys are "0", "1" and so on, because the game can't read a plain list here.
    /// </summary>
    public Amf Log { get; } = Amf.NewArray();

    /// <summary>
    /// Gives rewards as the results of a command. The game adds them to its state itself, and then gets the true state.
    /// </summary>
    public static void Answer(Call call, Player player, Storage storage, Action<RewardGiver> give)
    {
        var rewards = new RewardGiver(player, storage, call.Now);
        give(rewards);
        call.Data["bonusLog"] = rewards.Log;
    }

    /// <summary>Draws rewards without giving them. <see cref="GiveDrawn"/> can give them later.</summary>
    public static Amf Draw(Amf state, Storage storage, DateTimeOffset now, Action<RewardGiver> give)
    {
        var rewards = new RewardGiver(new Player(Amf.Decode(state.Encode()), storage), storage, now) { _isDrawing = true };
        give(rewards);
        return rewards.Log;
    }

    /// <summary>
    /// Draws a letter's rewards. The player's limits don't apply to them. Chests stay closed until the player takes the
    /// letter, but their contents fit the league that the player is in now.
    /// </summary>
    public static Amf DrawLetter(Amf state, Storage storage, DateTimeOffset now, Action<RewardGiver> give) =>
        Join(Draw(state, storage, now, rewards =>
        {
            (rewards._isLetter, rewards._leavesChestsClosed) = (true, true);
            give(rewards);
        }));

    /// <param name="contents">The result of <see cref="DrawLetter"/>.</param>
    public void GiveLetter(Amf contents)
    {
        _isLetter = true;
        GiveDrawn(contents);
    }

    /// <param name="contents">The result of <see cref="Draw"/>.</param>
    /// <param name="isChest">Whether the rewards come from a chest that is opened now.</param>
    public void GiveDrawn(Amf contents, bool isChest = false)
    {
        _openChests += isChest ? 1 : 0;
        foreach (var entry in contents.ToList())
        {
            Give(new Bonus(storage, entry));
        }

        if (isChest)
        {
            _openChests--;
            CountChest();
        }
    }

    public void Give(Bonuses? bundle)
    {
        if (bundle == null || _depth >= MaxNesting)
        {
            return;
        }

        _depth++;
        foreach (var element in Choose(bundle, static _ => true))
        {
            Give(element.Data);
        }

        _depth--;
    }

    public void Give(Money? money)
    {
        if (money?.Data.MoneyType is { } type)
        {
            GiveMoney(type, money.Data.Money, ignoreCap: false);
        }
    }

    public void Give(Bonus bonus)
    {
        switch (bonus.Data)
        {
            case Bonus.BonusMoney { MoneyType: { } type } money:
                GiveMoney(type, money.Money, money.IgnoreCap);
                break;
            case Bonus.BonusCard { CardId: { } card } cards:
                GiveCard(card, cards.Count);
                break;
            case Bonus.BonusCard cards:
                GiveRandomCard(cards.Rarity, cards.Count);
                break;
            case Bonus.BonusAnotherBonus other:
                for (var i = 0; i < Math.Max(1, other.Count); i++)
                {
                    Give(other.Bonus);
                }

                break;
            case Bonus.BonusLootbox { LootboxId: { } chest } when _leavesChestsClosed:
                Note("lootbox", ("lootboxId", chest.Id), ("leagueId", League?.Id ?? 0));
                break;
            case Bonus.BonusLootbox { LootboxId: { } chest, LeagueId: var league }:
                (var outer, _chestLeague) = (_chestLeague, league ?? _chestLeague);
                Open(chest);
                _chestLeague = outer;
                break;
            case Bonus.BonusSkill { Skill: { } skill } change:
                player.SetSkill(skill.Code, Changed(player.GetSkill(skill.Code), change));
                Note("skill", ("skill", skill.Code), ("value", change.Value), ("func", $"{change.Func}"));
                break;
            case Bonus.BonusBattlePassPoints points:
                player.AddSkill(Skill.BattlePassScores, points.Value);
                Note("battlePassPoints", ("value", points.Value));
                break;
            case Bonus.BonusBattlePassStage stages:
                player.RaisePass(storage.SeasonSettings.GetBattlePassSeason(now.UtcDateTime), stages.Stages);
                Note("battlePassStage", ("stages", stages.Stages));
                break;
            case Bonus.BonusEmoji { EmojiId: { } emoji }:
                player.Map("emoji")[Key(emoji.Id)] = 1;
                Note("emoji", ("emojiId", emoji.Id));
                break;
            case Bonus.BonusItem { ItemId: { } item } items:
                var owned = player.Map("items");
                owned[Key(item.Id)] = owned.GetInt(Key(item.Id)) + items.Count;
                Note("item", ("itemId", item.Id), ("count", items.Count));
                break;
            case Bonus.BonusAvatar { AvatarId: { } avatar }:
                player.Map("avatars")[Key(avatar.Id)] = Lasting(avatar.Duration);
                Note("avatar", ("avatarId", avatar.Id));
                break;
            case Bonus.BonusAvatarFrame { AvatarFrameId: { } frame }:
                player.Map("avatarFrames")[Key(frame.Id)] = Lasting(frame.Duration);
                Note("avatarFrame", ("avatarFrameId", frame.Id));
                break;
            default:
                Runtime.Log.Error($"#rewards# Nobody knows how to give this: {bonus}");
                break;
        }
    }

    /// <summary>
    /// Gives one day's reward from the calendar of daily rewards, in the amount that the calendar shows.
    /// </summary>
    public void Give(DailyRewards.RewardsChoiceItem reward)
    {
        switch (reward.Rewards)
        {
            case DailyRewards.RewardsChoiceItem.MoneyStruct { MoneyType: { } type } money:
                GiveMoney(type, AmountOf(money.Counts), ignoreCap: true);
                break;
            case DailyRewards.RewardsChoiceItem.CardStruct { CardId: { } card } cards:
                GiveCard(card, AmountOf(cards.Counts));
                break;
            case DailyRewards.RewardsChoiceItem.LootboxStruct { LootboxId: { } chest }:
                _chestLeague = storage.FindPromisedLeague(player, player.State.GetInt("dailyRewardsLeagueId", -1));
                Open(chest);
                _chestLeague = null;
                break;
            case DailyRewards.RewardsChoiceItem.RandomCardStruct cards:
                GiveRandomCard(cards.CardRarity, AmountOf(cards.Counts));
                break;
        }
    }

    /// <summary>
    /// Returns the amount for the league whose amounts the calendar shows. The player may be in another league by now.
    /// </summary>
    private int AmountOf(List<DailyRewards.RewardsChoiceItem.LeagueValuesStruct> amounts) =>
        (storage.Leagues.GetValueOrDefault(player.State.GetInt("dailyRewardsLeagueId", -1)) ?? storage.FindMyLeague(player)) is { } league
            ? amounts.Find(amount => amount.Covers(league))?.Value ?? 0
            : 0;

    private static string Key(int id) => id.ToString(CultureInfo.InvariantCulture);

    /// <summary>Draws the elements that the bundle gives this time.</summary>
    public IEnumerable<Bonuses.Element> Choose(Bonuses bundle, Predicate<Bonuses.Element> isPossible)
    {
        var elements = bundle.Elements.FindAll(element => player.Satisfies(element.Restrictions, now) && isPossible(element));
        switch (bundle.Behaviour)
        {
            case Bonuses.BehaviourE.weight:
                var at = Random.Shared.Next(Math.Max(1, elements.Sum(element => element.Chance)));
                return elements.SkipWhile(element => (at -= element.Chance) >= 0).Take(1);
            case Bonuses.BehaviourE.chance:
                return elements.FindAll(element => Random.Shared.Next(100) < element.Chance);
            default:
                return elements;
        }
    }

    /// <summary>
    /// Adds up money of the same currency, and increases of the same skill. Otherwise a letter with the rewards of a
    /// whole season would contain a very long list.
    /// </summary>
    private static Amf Join(Amf log)
    {
        var (joined, sums) = (Amf.NewArray(), new Dictionary<string, Amf>());
        foreach (var entry in log.ToList())
        {
            var (kind, amount) = entry.GetString("choice") switch
            {
                "money" => ($"money {entry.GetInt("moneyType")}", "money"),
                "skill" when entry.GetString("func") == "add" => ($"skill {entry.GetString("skill")}", "value"),
                _ => ("", ""),
            };
            if (sums.TryGetValue(kind, out var sum))
            {
                sum[amount] = sum.GetInt(amount) + entry.GetInt(amount);
                continue;
            }

            if (kind.Length > 0)
            {
                sums[kind] = entry;
            }

            joined[Key(joined.AssocSize())] = entry;
        }

        return joined;
    }

    private void GiveMoney(MoneyType type, int amount, bool ignoreCap)
    {
        var given = player.AddMoney(type, amount, ignoreCap || _isLetter, now);
        if (given > 0)
        {
            new QuestBook(player, storage).Count(new MoneyMoved(type.Code, given));
            var entry = Note("money", ("moneyType", type.Code), ("money", given));
            if (_isDrawing && ignoreCap)
            {
                // The limits also apply when the player gets the reward.
                entry["ignoreCap"] = 1;
            }
        }
    }

    /// <summary>
    /// Gives copies of a card. Instead of those that no upgrade needs, the player gets gold. For quests, all copies
    /// count.
    /// </summary>
    private void GiveCard(Cards card, int count)
    {
        var gold = _isDrawing || card.Rarity is not { Worth: > 0 } ? null : storage.GetMoneyType((int)MoneyId.Gold);
        var spare = gold == null ? 0 : Math.Max(0, count - player.CountMissing(card));
        player.AddCards(card.Id, count - spare);
        new QuestBook(player, storage).Count(new CardsGained(card, count, IsLoot: _openChests > 0));
        var entry = Note("card", ("cardId", card.Id), ("count", count), ("realCount", count - spare));
        if (_isDrawing && card.Rarity is { } rarity)
        {
            // If authors remove the card before the player gets it, they get another one of this rarity.
            entry["rarity"] = rarity.Rarity;
        }

        if (spare > 0)
        {
            Compensate(card, spare, gold!);
        }
    }

    /// <summary>
    /// Gives gold for copies that the player doesn't need: a tenth of their value. A gem is worth 10 gold, so this is
    /// as much gold as the copies are worth in gems.
    /// </summary>
    private void Compensate(Cards card, int count, MoneyType gold)
    {
        var amount = player.AddMoney(gold, count * card.Rarity!.Worth, ignoreCap: true, now);
        new QuestBook(player, storage).Count(new MoneyMoved(gold.Code, amount));
        if (Log.Content.Values.FirstOrDefault(entry => entry.GetInt(InsteadOf) == card.Id) is { } earlier)
        {
            // The game shows each entry as a line of its own, so add up what the player gets for the same card.
            earlier["money"] = earlier.GetInt("money") + amount;
            earlier["compensationCardCount"] = earlier.GetInt("compensationCardCount") + count;
            return;
        }

        Note("money", ("moneyType", gold.Code), ("money", amount), (InsteadOf, card.Id), ("compensationCardCount", count));
    }

    private void GiveRandomCard(CardRarity? rarity, int count)
    {
        var choice = storage.FindRandomCards(rarity, player, League);
        if (choice.Count > 0 && count > 0)
        {
            GiveCard(choice[Random.Shared.Next(choice.Count)], count);
        }
    }

    private void CountChest() => new QuestBook(player, storage).Count(new Done(TargetQuests.TargetTypesE.LOOTBOXOPEN));

    public void Open(Lootboxes chest)
    {
        var league = League;
        var drop = chest.DropCards.Find(drop => drop.LeagueId == league) ?? chest.DropCards.LastOrDefault();
        if (drop == null || _depth >= MaxNesting)
        {
            return;
        }

        _depth++;
        _openChests++;
        drop.Money.ForEach(Give);

        foreach (var cards in drop.SortedCards)
        {
            if (Random.Shared.NextSingle() < cards.Chance)
            {
                GiveRandomCard(cards.Rarity, cards.Count);
            }
        }

        drop.Bonus.ForEach(Give);
        _openChests--;
        _depth--;
        CountChest();
    }

    private int Changed(int value, Bonus.BonusSkill change) => change.Func switch
    {
        Bonus.BonusSkill.BonusSkillChangeFunctionE.add => value + change.Value,
        Bonus.BonusSkill.BonusSkillChangeFunctionE.set => change.Value,
        Bonus.BonusSkill.BonusSkillChangeFunctionE.min => Math.Min(value, change.Value),
        Bonus.BonusSkill.BonusSkillChangeFunctionE.max => Math.Max(value, change.Value),
        Bonus.BonusSkill.BonusSkillChangeFunctionE.timestamp => (int)now.ToUnixTimeSeconds(),
        _ => value,
    };

    private Amf Lasting(TimeSpan duration) =>
        new() { ["expireAt"] = duration == TimeSpan.Zero ? 0.0 : now.ToUnixTimeSeconds() + duration.TotalSeconds };

    private Amf Note(string kind, params ReadOnlySpan<(string Key, Amf Value)> fields)
    {
        var entry = new Amf { ["choice"] = kind };
        foreach (var (key, value) in fields)
        {
            entry[key] = value;
        }

        return Log[Key(Log.AssocSize())] = entry;
    }
}
