using Kesh.Engine.Clips;

namespace Kesh.Client.Ui.States;

/// <summary>A named clip of a view. It is bound to the nodes that it changes when it is first used.</summary>
public sealed class ViewClip(string name, Func<BoundClip> bind)
{
    public string Name => name;

    public BoundClip Bound => field ??= bind();
}
