using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Engine.Clips;

/// <summary>
/// A named event at a certain time of an animation, written as <c>time:Name</c> or <c>time:Name=parameter</c>.
/// </summary>
public readonly record struct ClipEvent(float Time, string Name, string Parameter = "")
{
    /// <summary>
    /// Sends the event to the node's listening components. If one throws an exception, it is logged and the others
    /// still receive the event.
    /// </summary>
    public void Tell(Node node)
    {
        // No foreach, because listeners may add or remove components.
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

/// <summary>A component that receives the events of animations on its node.</summary>
public interface IClipListener
{
    void OnClipEvent(string name, string parameter);
}
