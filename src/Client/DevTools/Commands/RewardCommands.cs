/*
 * Registers console commands that put made-up rewards in front of the player. Money, Card and
 * Instead build each reward as a keyed Amf entry. Show numbers the entries, lets BonusLogInfo turn
 * them into bonuses, raises these for the client to add, and opens the reward screen above the
 * home screen or the battle. The chest command takes another path: it looks up a chest in Storage
 * and opens its window directly.
 */
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;

namespace Kesh.Client.DevTools.Commands;

/// <summary>
/// Commands that show rewards or a chest, for testing. The player keeps these rewards only until the server sends the
/// player's true state.
/// </summary>
internal static class RewardCommands
{
    private static Storage Storage => ConsoleCommands.Get<Storage>();

    private static UserInfo User => ConsoleCommands.Get<UserInfo>();

    public static void Register()
    {
        Add("reward_one_res_chest", "Окно награды с честом и одним айтемом", chest: 2, [Money(25, 1)]);
        Add("reward_res_card_no_chest", "Окно награды с двумя айтемами без честа", chest: 0, [Money(25, 1), Card(1, 10)]);
        Add(
            "reward_all", "Окно награды с множеством позиций", chest: 3,
            [Card(1, 2), Card(2, 3), Card(3, 10), Card(4, 2), Money(100, 2), Money(25, 1)]);
        // The numbers add up per card. Of the 17 copies of card 1, one is real, four are replaced
        // by one copy each of cards 2 to 5, and 12 by money: 1 + 4 + 12 = 17. For card 6 none of
        // the 2 copies is real, so the money after it compensates for both. Keep these sums when
        // changing the list.
        Add("reward_overcap", "Окно награды с оверкапом карт", chest: 0,
            [
                Card(1, 17, real: 1), Instead(Card(2, 1), card: 1), Instead(Card(3, 1), card: 1), Instead(Card(4, 1), card: 1),
                Instead(Card(5, 1), card: 1), Instead(Money(12, 2), card: 1, count: 12), Card(6, 2, real: 0),
                Instead(Money(200, 2), card: 6, count: 2), Money(30, 2),
            ]);
        Add(
            "reward_looks", "an emoji, a picture and a frame", chest: 3,
            [
                new Amf { ["choice"] = "emoji", ["emojiId"] = 5 }, new Amf { ["choice"] = "avatar", ["avatarId"] = 3 },
                new Amf { ["choice"] = "avatarFrame", ["avatarFrameId"] = 3 },
            ]);
        ConsoleCommands.Add(
            "reward_season", "the end of a season", static () => Show(3, [Money(300, 2), Card(1, 20)], isSeason: true),
            ConsoleCategory.Screens, ConsoleSection.Reward);
        // Both checks run while the context is being built, so an unknown chest or number of
        // buttons is refused before OpenHere touches any window.
        ConsoleCommands.Add("chest", "a chest by its id, with 0, 1 or 2 buttons for videos", static (int id, int buttons) =>
            ScreenCommands.OpenHere(ScreenType.Lootbox, new LootboxWindowContext
            {
                Lootbox = Storage.Lootboxes.GetValueOrDefault(id) ?? throw new CommandRefused($"There is no chest {id}"),
                League = Storage.FindMyLeague(User),
                Type = Enum.IsDefined((LootboxWindow.Type)buttons)
                    ? (LootboxWindow.Type)buttons
                    : throw new CommandRefused($"No chest has {buttons} buttons for videos"),
                IsAfterWon = true,
            }));
    }

    /// <summary>
    /// The list is built once, at registration, and the handler keeps it. Each run therefore passes
    /// the same Amf objects to Show.
    /// </summary>
    private static void Add(string name, string about, int chest, List<Amf> rewards) => ConsoleCommands.Add(
        name, about, () => Show(chest, rewards, isSeason: false), ConsoleCategory.Screens, ConsoleSection.Reward);

    private static void Show(int chest, List<Amf> rewards, bool isSeason)
    {
        // Keys are texts that count from 1, so three rewards become "1", "2" and "3" in the order
        // of the list.
        var log = Amf.NewArray();
        for (var i = 0; i < rewards.Count; i++)
        {
            log[$"{i + 1}"] = rewards[i];
        }

        var bonuses = BonusLogInfo.TryGetBonusLogAsStorageBonuses("bonusLogs", new Amf { ["bonusLogs"] = log }, Storage);
        Streams.Raise(UiEvent.ClientHandlerAddUserBonusList, bonuses);
        // Must come before OpenHere, or it would close the reward window again.
        ScreenCommands.CloseAllPopups();
        // A chest id of 0 is what the commands without a chest pass. The last league is read only
        // for the end of a season, and the list of leagues must not be empty then.
        ScreenCommands.OpenHere(ScreenType.Reward, new RewardContext(bonuses, Storage)
        {
            LootboxId = chest, LastLeagueSeason = isSeason ? Storage.SortedLeagues[^1] : null,
        });
    }

    private static Amf Money(int amount, int type) => new() { ["choice"] = "money", ["money"] = amount, ["moneyType"] = type };

    /// <param name="count">Number of cards to show.</param>
    /// <param name="real">Number of cards that the player really gets; null for all.</param>
    private static Amf Card(int id, int count, int? real = null) =>
        new() { ["choice"] = "card", ["cardId"] = id, ["count"] = count, ["realCount"] = real ?? count };

    /// <summary>Marks a reward as compensation for cards that the player has no use for.</summary>
    private static Amf Instead(Amf reward, int card, int count = 1)
    {
        // Changes the given reward and returns the same object, so pass one that was just made, as
        // the calls in Register do.
        reward["compensationCardId"] = card;
        reward["compensationCardCount"] = count;
        return reward;
    }
}
