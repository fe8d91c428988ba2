using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Engine.Clips;

/// <summary>
/// A clip that is bound to a node, so that it can be sampled every frame without searching or allocating.
/// </summary>
public sealed class BoundClip
{
    private const int WidestValue = 4;

    private readonly List<(Curve Curve, Curve WideCurve, ClipSetter Set)> _tracks = [];

    /// <param name="target">The node that the clip animates.</param>
    /// <param name="find">
    /// Finds the node for a track's path. By default, the path consists of the names from the target's child down to
    /// that node, separated by "/".
    /// </param>
    public BoundClip(Clip clip, Node target, Func<string, Node?>? find = null)
    {
        find ??= target.Find;
        Clip = clip;
        Target = target;
        foreach (var track in clip.Tracks)
        {
            var node = track.Path == "" ? target : find(track.Path);
            var setter = node == null ? null : ClipProperty.Find(track.Property).Bind(node);
            if (setter == null)
            {
                Log.Warning($"#app# Animation \"{clip.Name}\": {target} has no \"{track.Path}.{track.Property}\"");
                continue;
            }

            _tracks.Add((track.Curve, track.WideCurve ?? track.Curve, setter));
        }
    }

    public Clip Clip { get; }

    public Node Target { get; }

    /// <summary>
    /// Whether to use the values for wide windows. This can change while the clip is playing.
    /// </summary>
    public bool IsWide { get; set; }

    /// <summary>
    /// Sets the animated properties to the clip's values at the given time, in seconds. Times outside a track's keys
    /// use its first or last value.
    /// </summary>
    public void Sample(float time)
    {
        Span<float> value = stackalloc float[WidestValue];
        foreach (var (high, wide, set) in _tracks)
        {
            var curve = IsWide ? wide : high;
            curve.At(time, value);
            set(value[..curve.Width]);
        }
    }
}
