using Kesh.Client.Ui.Roles;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Ui;

namespace Kesh.Client.Records;

/// <summary>Where an info bubble stands. What is in it, the derived classes say.</summary>
public abstract class AbstractInfoBubbleContext
{
    /// <summary>What the bubble points at.</summary>
    public UiRect? Anchor { get; set; }

    /// <summary>The arrow's place: top or bottom, and left, centre or right.</summary>
    public List<StateRole> States { get; init; } = [StateRole.ArrowBottom, StateRole.ArrowRight];

    /// <summary>Only the arrow goes to the anchor.</summary>
    public bool InCenter { get; init; }

    public bool FollowAnchor { get; init; }

    /// <summary>Asks for the bubble.</summary>
    public void Open() => Streams.Raise(UiEvent.OpenInfoPopup, this);
}

/// <summary>Shows whichever of its contents is there.</summary>
public sealed class SimpleInfoBubbleContext : AbstractInfoBubbleContext
{
    public string? Text { get; init; }

    /// <summary>A picture above the text.</summary>
    public Sprite? Icon { get; init; }

    public Lootboxes.StructDropCards? Rewards { get; init; }

    public Lootboxes? Lootbox { get; init; }

    /// <summary>The end of a countdown.</summary>
    public DateTime UtcTime { get; init; }

    public string? TimerTitle { get; init; }

    public Cards? Card { get; init; }

    public int CardLevel { get; init; }

    public MoneyType? MoneyType { get; init; }
}

/// <summary>A map that opens adventures.</summary>
public sealed class TreasureMapInfoBubbleContext : AbstractInfoBubbleContext
{
    public required Item TreasureMap { get; init; }

    /// <summary>When there are new ones; the past where that is never.</summary>
    public DateTime UtcTime { get; init; }
}
