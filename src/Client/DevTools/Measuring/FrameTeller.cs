/*
 * Collects each frame's duration in milliseconds and logs the median and the maximum once the
 * interval has passed, then starts over with an empty list.
 */
using System.Globalization;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.Measuring;

/// <summary>Logs every ten seconds how long the frames have taken since the previous time.</summary>
public sealed class FrameTeller : Component, IUpdated
{
    private const double SecondsBetweenLines = 10;

    private readonly List<float> _frames = [];
    private double _next;

    protected override void Awake() => _next = Stage.Loop.Clock.RealTime + SecondsBetweenLines;

    public void Update()
    {
        var clock = Stage.Loop.Clock;
        _frames.Add(clock.RealDelta * 1000f);
        if (clock.RealTime < _next)
        {
            return;
        }

        _next = clock.RealTime + SecondsBetweenLines;
        // Sorting puts the median in the middle and the longest frame last: with 600 frames, index
        // 300 is logged as the median.
        _frames.Sort();
        Log.Info(string.Create(
            CultureInfo.InvariantCulture, $"#frames# {_frames.Count} frames: {_frames[_frames.Count / 2]:F1} ms, longest {_frames[^1]:F1} ms"));
        _frames.Clear();
    }
}
