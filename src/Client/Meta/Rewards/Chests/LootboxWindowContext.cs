using Kesh.Client.Meta.Payments;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Client.Meta.Rewards.Chests;

/// <summary>Tells <see cref="LootboxWindow"/> and the windows that sell chests what to show.</summary>
public sealed class LootboxWindowContext
{
    public bool IsBattlePass { get; init; }

    /// <summary>Whether to show what was in the chest instead of what it can contain.</summary>
    public bool IsOpened { get; init; }

    public bool HasPremium { get; init; }

    public bool IsPremium { get; init; }

    public bool LineUnlocked { get; init; }

    /// <summary>Whether the main button says "OK" instead of a price, for chests that aren't for sale here.</summary>
    public bool ForceOkButton { get; init; }

    public bool IsShort { get; init; }

    public Lootboxes? Lootbox { get; init; }

    /// <summary>If set, the rewards for a place on the leaderboard are shown instead of a chest.</summary>
    public SeasonRewards.RatingTable? RatingTable { get; init; }

    /// <summary>The league for which <see cref="LootboxWindow"/> shows the chest's contents.</summary>
    public Leagues? League { get; init; }

    /// <summary>The rewards that were in the chest.</summary>
    public Amf? BonusLog { get; init; }

    /// <summary>The bank item or offer that sells the chest, or null if it isn't for sale.</summary>
    public IBankItem? ItemToPurchase { get; init; }

    /// <summary>Called when the player wants to buy the chest, unless they have too little money.</summary>
    public Action<PurchaseConfirmContext>? ConfirmCallback { get; init; }

    public int SlotId { get; init; }

    /// <summary>Code of the phrase to show instead of the chest's title.</summary>
    public string? TitlePhrase { get; init; }

    public bool HiddenInfoButton { get; init; }

    /// <summary>
    /// Whether the player can get the chest by watching a video, and whether there is also a button to refuse.
    /// </summary>
    public LootboxWindow.Type Type { get; init; }

    /// <summary>Whether the player won the battle; null if the chest has nothing to do with a battle.</summary>
    public bool? IsAfterWon { get; init; }

    public Action? OnAfterClose { get; init; }
}
