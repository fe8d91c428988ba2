using System.Numerics;
using Kesh.Content.Facts;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Features.Tutorial;

/// <summary>
/// What the overlay draws. Places are asked for in every frame, in window pixels, so that it stays right when the window
/// changes or the marked button moves.
/// </summary>
public sealed record TutorialWindowContext(DialogInfo DialogInfo, ScreenType Screen)
{
    /// <summary>The button at which the hand taps.</summary>
    public UiRect? HandPosition { get; init; }

    /// <summary>Where a sliding hand begins.</summary>
    public Func<Vector2>? HandFromScreenPos { get; init; }

    /// <summary>Where it ends; also the place of a hand that rests on a cell.</summary>
    public Func<Vector2>? HandToScreenPos { get; init; }

    /// <summary>The cells that stay light.</summary>
    public IReadOnlyList<Func<Box>> ShadowScreenPos { get; init; } = [];

    /// <summary>Stays light, too: a button, or a card of the hand.</summary>
    public Func<Box?>? FollowGraphic { get; init; }

    /// <summary>The first of the player's hearts, at which the arrow points.</summary>
    public Func<Box?>? Hearts { get; init; }

    /// <summary>Nothing else can be touched.</summary>
    public UiRect? BlockUiAroundRect { get; init; }

    /// <summary>What the dialog points at isn't there: the player was faster. Then any tap passes it.</summary>
    public bool IsTargetMissing { get; init; }
}
