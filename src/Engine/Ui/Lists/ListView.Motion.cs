using System.Numerics;
using Kesh.Engine.Tweens;

namespace Kesh.Engine.Ui.Lists;

/// <content>Moves by itself: to a row that is asked for, or on to the nearest one.</content>
public sealed partial class ListView
{
    public bool IsTweening => _tween != null;

    /// <summary>Comes to rest on a row.</summary>
    public bool Snaps { get; set; }

    /// <summary>The row at this share of the area is the one to rest on.</summary>
    public float SnapWatchOffset { get; set; } = 0.5f;

    /// <summary>Where in the area, as a share of it, that row comes to rest with its middle.</summary>
    public float SnapTargetOffset { get; set; } = 0.5f;

    /// <summary>Slower than this, in units a second, the list looks for its row.</summary>
    public float SnapSpeed { get; set; } = 300f;

    public float SnapSeconds { get; set; } = 0.25f;

    /// <summary>Scrolls so that a place of the row lies on a place of the area, both given as shares of their lengths.</summary>
    /// <param name="usesSpacing">Half the gaps around the row count as a part of it.</param>
    /// <param name="seconds">0 jumps at once.</param>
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

        _tween = Tween.To(() => ScrollPosition, value => ScrollPosition = value, goal, seconds)
            .SetEase(ease).SetTarget(this).UseRealTime().OnComplete(() =>
            {
                _tween = null;
                completed?.Invoke();
            });
    }

    private void Snap()
    {
        var index = IndexAt(ScrollPosition + (ViewLength * SnapWatchOffset));
        if (index >= 0)
        {
            JumpToDataIndex(index, SnapTargetOffset, 0.5f, false, SnapSeconds, Ease.OutQuad, () => Snapped?.Invoke(index));
        }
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
