using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Ui;

namespace Kesh.Client.Records;

/// <summary>The place at which an info bubble appears. The derived classes add the bubble's contents.</summary>
public abstract class AbstractInfoBubbleContext
{
    /// <summary>The window that shows the bubble.</summary>
    public ScreenType Screen { get; init; } = ScreenType.InfoBubble;

    /// <summary>The element that the bubble points at.</summary>
    public UiRect? Anchor { get; set; }

    /// <summary>Preferred position of the arrow: top or bottom, and left, centre or right.</summary>
    public List<StateRole> States { get; init; } = [StateRole.ArrowBottom, StateRole.ArrowRight];

    /// <summary>
    /// Whether the bubble stays in the middle between the window's left and right edge. It moves aside only if its
    /// arrow can't reach the anchor from there.
    /// </summary>
    public bool InCenter { get; init; }

    public bool FollowAnchor { get; init; }

    public void Open() => Streams.Raise(UiEvent.OpenInfoPopup, this);
}

/// <summary>The contents of an info bubble. Set only the properties that the bubble should show.</summary>
public sealed class SimpleInfoBubbleContext : AbstractInfoBubbleContext
{
    public string? Text { get; init; }

    public Sprite? Icon { get; init; }

    public Lootboxes.StructDropCards? Rewards { get; init; }

    public Lootboxes? Lootbox { get; init; }

    /// <summary>End of the countdown, which is shown only if <see cref="Lootbox"/> is set.</summary>
    public DateTime UtcTime { get; init; }

    public string? TimerTitle { get; init; }

    public Cards? Card { get; init; }

    public int CardLevel { get; init; }

    public MoneyType? MoneyType { get; init; }
}

/// <summary>Explains a treasure map, which opens adventures.</summary>
public sealed class TreasureMapInfoBubbleContext : AbstractInfoBubbleContext
{
    public required Item TreasureMap { get; init; }

    /// <summary>Time at which new maps will be available. If it has passed, there is no countdown.</summary>
    public DateTime UtcTime { get; init; }
}
