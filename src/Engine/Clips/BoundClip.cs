using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Engine.Clips;

/// <summary>A clip on its node, ready to be sampled every frame without searching or allocating.</summary>
public sealed class BoundClip
{
    private const int WidestValue = 4;

    private readonly List<(Curve Curve, ClipSetter Set)> _tracks = [];

    public BoundClip(Clip clip, Node target)
    {
        Clip = clip;
        Target = target;
        foreach (var track in clip.Tracks)
        {
            var node = track.Path == "" ? target : target.Find(track.Path);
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
