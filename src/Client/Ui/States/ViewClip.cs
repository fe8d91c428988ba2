using Kesh.Engine.Clips;

namespace Kesh.Client.Ui.States;

/// <summary>A clip of a view by its name, tied to the nodes that it moves when it is first played.</summary>
public sealed class ViewClip(string name, Func<BoundClip> bind)
{
    public string Name => name;

    public BoundClip Bound => field ??= bind();
}
