using Kesh.Client.Ui.Screens;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>
/// Base class of windows that cover the game while it loads. Such a window closes at once, but its picture fades out
/// above the next screen, which the player can already use.
/// </summary>
public abstract class LoadingCover : Window, IUpdated
{
    private const float FadeSeconds = 0.3f;

    /// <summary>
    /// Maximum time that counts for the fading in one frame, in seconds. The first frames of a scene can take so long
    /// that the picture would disappear at once.
    /// </summary>
    private const float LongestStep = 1f / 30f;

    /// <summary>
    /// Drawing order of the picture while it fades. It must be above windows that open in the meantime.
    /// </summary>
    private const int FadingOrder = 100;

    /// <summary>Time at which the picture appeared; null if it isn't visible.</summary>
    private double? _shownAt;

    /// <summary>How much of the fading is still left, from 1 to 0.</summary>
    private float _left;

    private AlphaGroup Look => field ??= Node.GetOrAdd<AlphaGroup>();

    public void Update()
    {
        if (IsOpened)
        {
            return;
        }

        // The picture has several layers, which hide more together than each of them. So let them fade quickly at
        // first.
        _left -= Math.Min(Stage.Loop.Clock.RealDelta, LongestStep) / FadeSeconds;
        Look.Alpha = _left * _left;
        if (_left <= 0f)
        {
            Node.ActiveSelf = false;
            _shownAt = null;
        }
    }

    protected override void OnOpen(object? context)
    {
        _shownAt = ContinuesPrevious(context) ? 0 : _shownAt ?? Stage.Loop.Clock.RealTime;
        SetFading(false);
    }

    /// <summary>Whether the previous scene has ended with the same picture.</summary>
    protected virtual bool ContinuesPrevious(object? context) => false;

    protected override void OnClose()
    {
        // If no time has passed, the player hasn't seen the picture. If the scene has ended, the window is gone.
        if (!IsDestroyed && Stage.Loop.Clock.RealTime > _shownAt)
        {
            SetFading(true);
        }
        else
        {
            _shownAt = null;
        }
    }

    private void SetFading(bool isFading)
    {
        SkipDeactivating = isFading;
        (_left, Look.Alpha, Look.BlocksTouches) = (1f, 1f, !isFading);
        var canvas = Node.GetOrAdd<Canvas>();
        (canvas.HasOrder, canvas.Order) = (isFading, FadingOrder);
    }
}
