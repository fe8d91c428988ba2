using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Engine.Clips;

/// <summary>Something that an animation says at a moment of its time, written <c>time:Name</c> or <c>time:Name=text</c>.</summary>
public readonly record struct ClipEvent(float Time, string Name, string Parameter = "")
{
    /// <summary>Tells every component of the node that listens. One that fails is logged; the others still hear it.</summary>
    public void Tell(Node node)
    {
        // By index: listeners may add or remove components.
        for (var i = 0; i < node.Components.Count; i++)
        {
            if (node.Components[i] is not IClipListener listener)
            {
                continue;
            }

            try
            {
                listener.OnClipEvent(Name, Parameter);
            }
            catch (Exception error)
            {
                Log.Error($"#app# {listener.GetType().Name} failed on the animation event {Name}", error);
            }
        }
    }

    internal static ClipEvent From((float Time, string Value) key)
    {
        var sign = key.Value.IndexOf('=');
        return sign < 0
            ? new ClipEvent(key.Time, key.Value)
            : new ClipEvent(key.Time, key.Value[..sign], key.Value[(sign + 1)..]);
    }
}

/// <summary>A component that hears the events of animations on its node.</summary>
public interface IClipListener
{
    void OnClipEvent(string name, string parameter);
}
