using System.Globalization;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rewards;

namespace Kesh.Server.Shop;

/// <summary>
/// Chests from the bank that the player opens in steps. Depending on the chest, they can swap cards, choose one of two
/// cards, or look inside before they buy.
/// </summary>
internal sealed class BankChest(Call call, Player player, Storage storage)
{
    private readonly Amf _chests = player.Map("bankChests");

    /// <summary>
    /// Opens a chest that the player has bought. Refuses if they haven't taken their previous chest yet, because that
    /// chest could get lost.
    /// </summary>
    public void Start(MobileBankItems item)
    {
        if (_chests.Content.Values.Any(static chest => IsPaid(chest)))
        {
            throw new Refusal("CHEST_IS_OPEN");
        }

        Create(item);
    }

    /// <summary>Draws a chest's contents. The player gets them only when the chest is taken.</summary>
    public Amf Create(MobileBankItems item)
    {
        var contents = RewardGiver.Draw(call.State, storage, call.Now, rewards => rewards.Give(item.BonusBuy));
        ReplaceDuplicates(contents);
        if (item.Behaviour == MobileBankItems.BehaviourE.choice)
        {
            foreach (var entry in CardsOf(contents))
            {
                if (FindOther(entry, contents) is { } other)
                {
                    entry["cards"] = new Amf { ["0"] = other };
                }
            }
        }

        var chest = new Amf
        {
            ["bankItemId"] = item.Id,
            ["behaviour"] = $"{item.Behaviour}",
            ["generatedAt"] = (double)call.Now.ToUnixTimeSeconds(),
            ["bonusLog"] = contents,
        };
        if (item.Behaviour == MobileBankItems.BehaviourE.replace)
        {
            chest["leftReplace"] = item.GetLootbox()?.GetReplacementsCount(player) ?? 0;
        }

        return _chests[Key(item.Id)] = chest;
    }

    public Amf Find(int itemId) => _chests.ContainsKey(Key(itemId)) ? _chests[Key(itemId)] : throw new Refusal("NO_CHEST");

    /// <summary>
    /// Takes a chest that has been bought. Chests that the player has only looked into don't belong to them.
    /// </summary>
    public void TakePaid(int itemId)
    {
        if (!IsPaid(Find(itemId)))
        {
            throw new Refusal("NOT_PAID");
        }

        Take(itemId);
    }

    /// <summary>Gives the player the chest's contents, and removes the chest.</summary>
    public void Take(int itemId)
    {
        var contents = Find(itemId)["bonusLog"];
        _chests.Unset(Key(itemId));
        RewardGiver.Answer(call, player, storage, rewards => rewards.GiveDrawn(contents, isChest: true));
    }

    /// <summary>
    /// Swaps one card for another of the same rarity. If there is no other card, the swap isn't used up. After the last
    /// swap, the player gets the chest's contents.
    /// </summary>
    public void Reroll(int itemId, int slot)
    {
        var chest = Find(itemId);
        var entry = CardsOf(chest["bonusLog"]).ElementAtOrDefault(slot - 1);
        if (entry == null || chest.GetInt("leftReplace") <= 0)
        {
            throw new Refusal("CANT_REROLL");
        }

        if (FindOther(entry, chest["bonusLog"]) is { } other)
        {
            entry["cardId"] = other;
            chest["leftReplace"] = chest.GetInt("leftReplace") - 1;
        }

        if (chest.GetInt("leftReplace") > 0)
        {
            call.Data["bankChest"] = chest;
        }
        else
        {
            Take(itemId);
        }
    }

    /// <param name="slot">
    /// Number of the card among the chest's cards, from 1. Other rewards in the chest don't count.
    /// </param>
    /// <param name="choice">1 for the card that was drawn first, 2 for the alternative.</param>
    public void Select(int itemId, int slot, int choice)
    {
        var contents = Find(itemId)["bonusLog"];
        if (CardsOf(contents).ElementAtOrDefault(slot - 1) is not { } entry || !entry.ContainsKey("cards") || choice is not (1 or 2))
        {
            throw new Refusal("CANT_SELECT");
        }

        entry["cardId"] = choice == 1 ? entry.GetInt("cardId") : entry["cards"].GetInt("0");
        entry.Unset("cards");
        if (!CardsOf(contents).Exists(card => card.ContainsKey("cards")))
        {
            Take(itemId);
        }
    }

    /// <summary>
    /// Whether the player has already paid for the chest. If not, it is one whose contents players see before they buy
    /// it.
    /// </summary>
    public static bool IsPaid(Amf chest) => chest.GetString("behaviour") is "replace" or "choice";

    /// <summary>
    /// Whether the item's chests are still opened in the same way as this one, and all its cards still exist. The game
    /// can't open it otherwise.
    /// </summary>
    public static bool IsCurrent(Amf chest, MobileBankItems item, Storage storage) =>
        chest.GetString("behaviour") == $"{item.Behaviour}"
        && CardsOf(chest["bonusLog"]).TrueForAll(card => storage.Cards.ContainsKey(card.GetInt("cardId"))
            && (!card.ContainsKey("cards") || storage.Cards.ContainsKey(card["cards"].GetInt("0"))));

    /// <summary>Chooses the card that was drawn first wherever the player could still choose between two.</summary>
    public static Amf ChooseFirst(Amf contents)
    {
        CardsOf(contents).ForEach(static entry => entry.Unset("cards"));
        return contents;
    }

    public static List<Amf> CardsOf(Amf contents) => contents.ToList().FindAll(static entry => entry.GetString("choice") == "card");

    private static string Key(int id) => id.ToString(CultureInfo.InvariantCulture);

    /// <summary>
    /// Replaces a card that was drawn twice, if there is another one. The game shows equal cards as one, so the player
    /// could choose or swap only one of them.
    /// </summary>
    private void ReplaceDuplicates(Amf contents)
    {
        var seen = new HashSet<int>();
        foreach (var entry in CardsOf(contents))
        {
            if (!seen.Add(entry.GetInt("cardId")) && FindOther(entry, contents) is { } other)
            {
                entry["cardId"] = other;
            }
        }
    }

    /// <summary>
    /// Returns another card of the same rarity that isn't in the chest. Returns null if the player's leagues unlock
    /// none.
    /// </summary>
    private int? FindOther(Amf entry, Amf contents)
    {
        var taken = CardsOf(contents).Select(card => card.GetInt("cardId")).ToHashSet();
        var rarity = storage.Cards.GetValueOrDefault(entry.GetInt("cardId"))?.Rarity;
        var others = storage.FindRandomCards(rarity, player).FindAll(card => card.Rarity == rarity && !taken.Contains(card.Id));
        return others.Count > 0 ? others[Random.Shared.Next(others.Count)].Id : null;
    }
}
