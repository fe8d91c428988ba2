using System.Numerics;
using Kesh.Engine.Tweens;

namespace Kesh.Engine.Ui.Lists;

/// <content>Movements to a certain row.</content>
public sealed partial class ListView
{
    /// <summary>Speed in units per second below which the list chooses the row to stop at.</summary>
    private const float SnapSpeed = 300f;

    private const float SnapSeconds = 0.25f;

    public bool IsTweening => _tween != null;

    /// <summary>
    /// Whether the list always stops with a row in its middle after a drag or a turn of the wheel. Rows near the ends
    /// may not reach the middle.
    /// </summary>
    public bool Snaps { get; set; }

    /// <summary>
    /// Number from 0 to 1 that decides at which row the list stops. 0.5 chooses the row in the middle, lower values
    /// favour the row before it, and higher values the row after it.
    /// </summary>
    public float SnapWatchOffset { get; set; } = 0.5f;

    /// <summary>
    /// Scrolls to a row. <paramref name="cellOffset"/> is a point of the row, and <paramref name="viewOffset"/> the
    /// place in the visible area where this point should be. For both, 0 is the start and 1 is the end.
    /// </summary>
    /// <param name="usesSpacing">Whether half of the gap on each side counts as part of the row.</param>
    /// <param name="seconds">Time that scrolling takes, in seconds; 0 jumps at once.</param>
    public void JumpToDataIndex(
        int dataIndex, float viewOffset = 0f, float cellOffset = 0f, bool usesSpacing = true, float seconds = 0f,
        Ease ease = Ease.Linear, Action? completed = null)
    {
        if (_count == 0)
        {
            completed?.Invoke();
            return;
        }

        var goal = PositionOf(dataIndex, viewOffset, cellOffset, usesSpacing);
        StopTween();
        Area.Speed = Vector2.Zero;
        if (seconds <= 0f)
        {
            ScrollPosition = goal;
            completed?.Invoke();
            return;
        }

        Area.Slide = _tween = Tween.To(() => ScrollPosition, value => ScrollPosition = value, goal, seconds)
            .SetEase(ease).SetTarget(this).UseRealTime().OnComplete(() =>
            {
                _tween = null;
                completed?.Invoke();
            });
    }

    private void Snap()
    {
        if (_count == 0)
        {
            return;
        }

        var point = ScrollPosition + (ViewLength * 0.5f);
        var line = LineAt(point);
        var index = IndexAt(point + ((SnapWatchOffset - 0.5f) * (_starts[line + 1] - _starts[line])));
        JumpToDataIndex(index, 0.5f, 0.5f, false, SnapSeconds, Ease.OutQuad, () => Snapped?.Invoke(index));

        // The movement is short, and the next press may already be the next drag, before which the list mustn't jump.
        Area.Slide = null;
    }

    private void StopTween()
    {
        if (_tween is { } tween)
        {
            _tween = null;
            tween.Kill();
        }
    }
}
