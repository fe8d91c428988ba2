using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Engine.Clips;

/// <summary>A clip on its node, ready to be sampled every frame without searching or allocating.</summary>
public sealed class BoundClip
{
    private const int WidestValue = 4;

    private readonly List<(Curve Curve, ClipSetter Set)> _tracks = [];

    /// <param name="clip">What changes.</param>
    /// <param name="target">Hears the clip's events.</param>
    /// <param name="find">Gives what a track's path names; names of nodes from the target down unless set.</param>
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

            _tracks.Add((track.Curve, setter));
        }
    }

    public Clip Clip { get; }

    public Node Target { get; }

    /// <summary>Shows the clip as it is at that many seconds; before its start and after its end as there.</summary>
    public void Sample(float time)
    {
        Span<float> value = stackalloc float[WidestValue];
        foreach (var (curve, set) in _tracks)
        {
            curve.At(time, value);
            set(value[..curve.Width]);
        }
    }
}
