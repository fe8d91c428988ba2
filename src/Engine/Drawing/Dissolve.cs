namespace Kesh.Engine.Drawing;

/// <summary>
/// Lets the previous frame fade out above the new ones. This softens changes of the whole picture, such as a window
/// that opens, while the game itself changes at once. Elements with <see cref="DrawScope.CoversPreviousFrame"/> are
/// drawn in front of it.
/// </summary>
public sealed class Dissolve
{
    /// <summary>Time in which the previous frame fades out, in seconds.</summary>
    private const float Seconds = 0.16f;

    /// <summary>Maximum time for which the previous frame stays while the game is loading, in seconds.</summary>
    private const float LongestWait = 0.3f;

    /// <summary>
    /// Maximum time that counts for one frame, in seconds. The first frame after a change often takes so long that the
    /// previous one would disappear at once.
    /// </summary>
    private const float LongestStep = 1f / 30f;

    /// <summary>How much of the fading is still left, from 1 to 0.</summary>
    private float _left;

    private float _waited;

    /// <summary>
    /// Number of changes so far. When it grows, the renderer keeps a picture of the frame that the player sees,
    /// including the rest of an older picture.
    /// </summary>
    public int Count { get; private set; }

    /// <summary>
    /// Opacity of the kept picture, from 0 to 1. It falls quickly at first, so that texts of both frames cover each
    /// other only for a moment.
    /// </summary>
    public float Opacity => _left * _left * _left;

    /// <summary>
    /// Whether there is nothing to see yet but a loading picture. Meanwhile, the previous frame stays for a moment, so
    /// that a short loading picture doesn't flash.
    /// </summary>
    public bool IsLoading { get; set; }

    /// <summary>
    /// Whether an element that appeared with the given change should be drawn in front of the previous frame. After the
    /// next change, it is part of the previous frame itself.
    /// </summary>
    /// <param name="change"><see cref="Count"/> when the element appeared; null if it doesn't cover anything.</param>
    public bool IsCovered(int? change) => _left > 0f && change == Count;

    /// <summary>Call this in the frame in which much of the picture changes, before or after the change.</summary>
    public void Begin()
    {
        _left = 1f;
        Count++;
    }

    /// <summary>Lets the previous frame disappear at once.</summary>
    public void End() => _left = 0f;

    /// <summary>Continues the fading. Call this for each frame that the player sees, before it is drawn.</summary>
    /// <param name="seconds">Time since the previous frame.</param>
    public void Advance(float seconds)
    {
        var step = Math.Min(seconds, LongestStep);
        _waited = IsLoading ? _waited + step : 0f;
        if (!IsLoading || _waited > LongestWait)
        {
            _left = Math.Max(0f, _left - (step / Seconds));
        }
    }
}
