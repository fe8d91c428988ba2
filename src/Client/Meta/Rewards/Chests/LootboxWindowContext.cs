using Kesh.Client.Meta.Payments;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Client.Meta.Rewards.Chests;

/// <summary>What the chest's window shows: what may be in a chest, what was in it, or the way to buy it.</summary>
public sealed class LootboxWindowContext
{
    public bool IsBattlePass { get; init; }

    /// <summary>Shows what was in the chest.</summary>
    public bool IsOpened { get; init; }

    public bool HasPremium { get; init; }

    public bool IsPremium { get; init; }

    public bool LineUnlocked { get; init; }

    /// <summary>The button only closes the window.</summary>
    public bool ForceOkButton { get; init; }

    public bool IsShort { get; init; }

    public Lootboxes? Lootbox { get; init; }

    /// <summary>A row of the season's rewards in place of a chest's contents.</summary>
    public SeasonRewards.RatingTable? RatingTable { get; init; }

    /// <summary>The league whose contents show.</summary>
    public Leagues? League { get; init; }

    /// <summary>What was in the chest.</summary>
    public Amf? BonusLog { get; init; }

    /// <summary>Without one there is nothing to buy.</summary>
    public IBankItem? ItemToPurchase { get; init; }

    /// <summary>Buys it.</summary>
    public Action<PurchaseConfirmContext>? ConfirmCallback { get; init; }

    public int SlotId { get; init; }

    /// <summary>In place of the chest's title.</summary>
    public string? TitlePhrase { get; init; }

    public bool HiddenInfoButton { get; init; }

    /// <summary>Whether the chest can be had for a video.</summary>
    public LootboxWindow.Type Type { get; init; }

    /// <summary>For chests after a battle.</summary>
    public bool? IsAfterWon { get; init; }

    public Action? OnAfterClose { get; init; }
}
