using System.Numerics;
using Kesh.Content.Facts;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Features.Tutorial;

/// <summary>
/// Tells <see cref="TutorialWindow"/> what to show. The functions return current positions in window pixels. They are
/// called every frame, because the window may be resized and the marked elements may move.
/// </summary>
public sealed record TutorialWindowContext(DialogInfo DialogInfo, ScreenType Screen)
{
    /// <summary>The button that the hand taps.</summary>
    public UiRect? HandPosition { get; init; }

    /// <summary>Start of the hand's movement.</summary>
    public Func<Vector2>? HandFromScreenPos { get; init; }

    /// <summary>End of the hand's movement, or the cell at which it points if it doesn't move.</summary>
    public Func<Vector2>? HandToScreenPos { get; init; }

    /// <summary>The cells that aren't darkened.</summary>
    public IReadOnlyList<Func<Box>> ShadowScreenPos { get; init; } = [];

    /// <summary>Another area that isn't darkened: a button, or a card in the player's hand.</summary>
    public Func<Box?>? FollowGraphic { get; init; }

    /// <summary>The first of the player's hearts. The arrow points at it.</summary>
    public Func<Box?>? Hearts { get; init; }

    /// <summary>If set, the window blocks all clicks except those on this UI element.</summary>
    public UiRect? BlockUiAroundRect { get; init; }

    /// <summary>Whether the next dialog opens as soon as this one closes, and has a shadow.</summary>
    public bool IsNextDark { get; init; }

    /// <summary>Whether the button for the hand is missing. The dialog then asks for a click anywhere.</summary>
    public bool IsTargetMissing { get; init; }
}
