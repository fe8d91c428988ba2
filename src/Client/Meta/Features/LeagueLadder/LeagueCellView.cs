using System.Numerics;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Features.LeagueLadder;

/// <summary>Base of the views that show a row of the ladder, with its part of the progress bar.</summary>
public abstract class LeagueCellView(Storage storage) : Component, ILateUpdated
{
    /// <summary>
    /// Position of <see cref="Bubble"/> when it was last reported to the window; null if it hasn't been reported yet.
    /// </summary>
    private Vector2? _told;

    /// <summary>
    /// This row's part of the progress bar. It is filled from the bottom, or from the left in wide windows.
    /// </summary>
    [Authored]
    public UiRect? ProgressBar { get; set; }

    /// <summary>
    /// An invisible element at the end of the player's progress. The window shows a sign with the player's highest
    /// rating there.
    /// </summary>
    [Authored]
    public UiRect? Bubble { get; set; }

    public Data? Data { get; private set; }

    public ReferenceView Refs => field ??= Node.GetInParents<ReferenceView>()!;

    protected Storage Storage => storage;

    public virtual void SetData(Data data) => (Data, _told) = (data, null);

    public void LateUpdate()
    {
        if (Data is not { IsReached: true } data || ProgressBar is not { } bar)
        {
            return;
        }

        var half = data.RatingDiff * 0.5f;
        var isTop = data is LeagueData league && league.Number == storage.SortedLeagues.Count;
        var (lower, upper) = (data.Rating - half, isTop ? data.Rating : data.Rating + half);
        var fill = upper > lower ? Math.Clamp((data.UserRating - lower) / (upper - lower), 0f, 1f) : 1f;
        var rest = Node.Rect!.Size * (1f - fill);
        var (top, right) = WindowShape.IsWide(Stage.Size) ? (0f, rest.X) : (rest.Y, 0f);
        if (MathF.Abs(bar.Top - top) > 0.01f || MathF.Abs(bar.Right - right) > 0.01f)
        {
            (bar.Top, bar.Right) = (top, right);
        }

        if (Bubble is { Node.IsActive: true } bubble && bubble.Node.WorldPosition != _told)
        {
            _told = bubble.Node.WorldPosition;
            Streams.Raise(UiEvent.UpdateLeagueBubblePosition, bubble.Node);
        }
    }
}
