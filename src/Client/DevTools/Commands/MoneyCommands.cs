/*
 * Registers console commands that change currencies, battle pass points and items of the logged-in
 * player. Two overloads of CommandChangeCurrency divide the work: one changes a single currency by
 * its code, the other adds gold, gems and tokens together. Both pass tokens on to
 * CommandSetBattlePassScores. The server commands carry new totals, not differences, so the totals
 * are worked out here from UserInfo before Ask sends them.
 */
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Content.Economy;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that give money, points of the battle pass, and items.</summary>
internal static class MoneyCommands
{
    private static UserInfo User => ConsoleCommands.Get<UserInfo>();

    public static void Register()
    {
        ConsoleCommands.Add("add_soft", "Добавить золота", static (int amount) => CommandChangeCurrency(amount, 0, 0, adding: true));
        ConsoleCommands.Add("add_hard", "Добавить самоцветов", static (int amount) => CommandChangeCurrency(0, amount, 0, adding: true));
        // An amount of 0 is accepted but sends nothing, because the overload skips tokens that
        // aren't above 0.
        ConsoleCommands.Add("add_tokens", "Добавить токенов", static (int amount) => amount >= 0
            ? CommandChangeCurrency(0, 0, amount, adding: true)
            : throw new CommandRefused("It takes no tokens away: \"set_money 3\" says how many there are"));
        ConsoleCommands.Add(
            "add_money", "Добавить денег", static (int moneyId, int amount) => CommandChangeCurrency(moneyId, amount, adding: true));
        ConsoleCommands.Add(
            "set_money", "Установить кол-во денег", static (int moneyId, int amount) => CommandChangeCurrency(moneyId, amount, adding: false));
        ConsoleCommands.Add(
            "add_item", "Добавить предмет", static (int itemId, int count) => CommandChangeItem(itemId, count, adding: true));
        ConsoleCommands.Add(
            "set_item", "Установить кол-во предметов", static (int itemId, int count) => CommandChangeItem(itemId, count, adding: false));
    }

    /// <summary>
    /// Changes the amount of one currency or, for tokens, the points of the battle pass. The game shows the new amount
    /// at once.
    /// </summary>
    public static Task CommandChangeCurrency(int code, int value, bool adding)
    {
        // Tokens are not looked up in Money but kept as points of the battle pass, so they have to
        // branch off before the lookup.
        if (code == (int)MoneyId.Token)
        {
            return CommandSetBattlePassScores(value, adding);
        }

        if (!User.Money.TryGetValue(code, out var money))
        {
            throw new CommandRefused($"There is no currency {code}");
        }

        // The sum is made as a long so that it can't wrap around before the clamp: 2147483000 +
        // 1000 ends at 2147483647, and 5 - 8 ends at 0. When setting, the value is taken as it is,
        // without the clamp.
        money.Value = adding ? (int)Math.Clamp((long)money.Value + value, 0, int.MaxValue) : value;
        return new SetCurrencyCommand((code, money.Value)).Ask();
    }

    /// <summary>
    /// Adds gold and gems, and adds or sets points of the battle pass. New gold and gems appear when the server has
    /// confirmed them.
    /// </summary>
    private static async Task CommandChangeCurrency(int soft, int hard, int tokens, bool adding)
    {
        if (tokens > 0)
        {
            await CommandSetBattlePassScores(tokens, adding);
        }

        if (soft != 0 || hard != 0)
        {
            // Gems come first in this command, then gold, then tokens. With 100 gold and add_soft
            // 50 it sends 150 gold and the present gems and tokens, so these two stay the same.
            await new SetCurrencyCommand(hard + User.Gems.Value, soft + User.Gold.Value, User.Tokens.Value).Ask();
        }
    }

    private static Task CommandSetBattlePassScores(int score, bool adding)
    {
        var scores = User.BattlePassScores;
        scores.Value = adding ? scores.Value + score : score;
        return new SetSkillCommand((Skill.BattlePassScores, scores.Value)).Ask();
    }

    private static Task CommandChangeItem(int itemId, int count, bool adding)
    {
        var items = User.Items;
        var entry = items.FirstOrDefault(item => item.ItemId == itemId);
        // A player who never had the item has no entry. One is made only if the content knows the
        // id, so an unknown id is refused before the list changes.
        if (entry == null)
        {
            entry = ConsoleCommands.Get<Storage>().Items.TryGetValue(itemId, out var item)
                ? new ItemInfo { ItemId = itemId, Item = item }
                : throw new CommandRefused($"There is no item {itemId}");
            items.Add(entry);
        }

        entry.Count = adding ? entry.Count + count : count;
        // Sends the counts of the whole list, not just of the changed item.
        return new SetItemsCommand([.. items.Select(static item => (item.ItemId, item.Count))]).Ask();
    }
}
