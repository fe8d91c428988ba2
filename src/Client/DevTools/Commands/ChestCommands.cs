/*
 * Sends the bank's chest commands to the server and prints what comes back. Rerolling and choosing
 * share Tell, which turns an error code into a refusal; Take reads its bonuses from the reply
 * itself. The commands for the wheel of fortune finish with User.UpdateLuckLootbox, which needs
 * the id of a bank item.
 */
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Client.User.Shop;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Time;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that take, replace and choose rewards in the bank's chests.</summary>
internal static class ChestCommands
{
    private const int LongestWait = 3600;

    private static Storage Storage => ConsoleCommands.Get<Storage>();

    private static UserInfo User => ConsoleCommands.Get<UserInfo>();

    public static void Register()
    {
        ConsoleCommands.Add("chest_take", "test bank chest take", Take);
        ConsoleCommands.Add("reroll_slot", "test reroll in a chest with replace", static async (int bankItemId, int slotId) =>
            Tell(await new BankChestRerollSlotCommand(bankItemId, slotId).Ask()));
        ConsoleCommands.Add(
            "choose_card", "test select in a chest with choice (index=2 for another card)",
            static async (int bankItemId, int slotId, int index) =>
                Tell(await new BankChestSelectRewardCommand(bankItemId, slotId, index).Ask()));
        // An unknown id throws while the argument is evaluated, so UpdateLuckLootbox isn't called
        // for it.
        ConsoleCommands.Add(
            "luck_lootbox_init", "test init luck lootbox", static (int bankItemId) => User.UpdateLuckLootbox(
                Storage.MobileBankItems.ContainsKey(bankItemId) ? bankItemId : throw new CommandRefused($"The bank has no item {bankItemId}")));
        ConsoleCommands.Add("set_luck_chest_update", "update luck chest on timer (sec)", RefillWheel);
    }

    private static async Task Take(int bankItemId)
    {
        var reply = await new BankChestTakeCommand(bankItemId).Ask();
        // A reply without data prints nothing, and the command still ends normally.
        if (reply.ContainsKey("data"))
        {
            ConsoleCommands.Tell(
                [.. BonusLogInfo.TryGetBonusLogAsStorageBonuses("bonusLog", reply["data"], Storage).Select(static bonus => $"{bonus}")]);
        }
    }

    private static void Tell(Amf reply)
    {
        // Only codes above 0 are refusals. The pattern tests the number and names it for the
        // message in one step.
        if (reply.GetInt("errcode") is > 0 and var code)
        {
            throw new CommandRefused($"#bank# error: #{code}, {reply.GetString("err")}");
        }

        // The chest is printed only if the reply has both data and a bankChest in it; otherwise
        // the command ends without output.
        if (reply.ContainsKey("data") && reply["data"].ContainsKey("bankChest"))
        {
            ConsoleCommands.Tell($"{new BankLootboxInfo(reply["data"]["bankChest"], Storage, isPurchasedNow: false)}");
        }
    }

    private static async Task RefillWheel(int seconds)
    {
        // Both ends are allowed: 0 and 3600 pass, -1 and 3601 are refused.
        if (seconds is < 0 or > LongestWait)
        {
            throw new CommandRefused($"Nobody waits longer than {LongestWait} seconds");
        }

        // Looked up before the wait, so that a missing wheel is reported at once and not after up
        // to an hour. If there are several, the list pattern takes the first.
        if (MobileBankItems.GetChestItemsAllowed(Storage, User, [MobileBankItems.BehaviourE.fortune]) is not [var wheel, ..])
        {
            throw new CommandRefused("The bank has no wheel of fortune for this player");
        }

        await Waits.WaitSeconds(seconds);
        // The chests are cleared on the server first, and only after its reply is the wheel
        // updated for the id found before the wait.
        await new BankChestsClearCommand().Ask();
        User.UpdateLuckLootbox(wheel.Id);
    }
}
