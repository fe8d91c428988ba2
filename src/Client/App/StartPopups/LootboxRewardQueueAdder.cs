/*
 * Turns the chest that the user's data offers, if any, into a queued reward window, and reports
 * whether it did so.
 */
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;

namespace Kesh.Client.App.StartPopups;

/// <summary>Shows a chest in which the player can still choose or replace cards.</summary>
public sealed class LootboxRewardQueueAdder(ScreenQueueController queue, UserInfo userInfo, Storage storage) : IScreenQueueAdder
{
    public bool TryEnqueue()
    {
        if (userInfo.GetLootboxToShow() is not { } chest)
        {
            return false;
        }

        var context = new RewardContext(chest.Bonuses, storage);
        // A chest without a bank item, or whose item has no lootbox, is still queued, with its
        // bonuses alone.
        if (chest.BankItemStatic is { } item && item.GetLootbox() is { } lootbox)
        {
            (context.BankItem, context.LootboxId) = (item, lootbox.Id);
        }

        // Nothing is marked as shown here, so a later call can queue the same chest again.
        queue.Add(ScreenType.Reward, context);
        return true;
    }
}
