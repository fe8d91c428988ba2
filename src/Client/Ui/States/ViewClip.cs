using Kesh.Engine.Clips;

namespace Kesh.Client.Ui.States;

/// <summary>A named clip of a view. The nodes that it changes are found when the clip is first used.</summary>
public sealed class ViewClip(string name, Func<BoundClip> bind)
{
    public string Name => name;

    public BoundClip Bound => field ??= bind();
}
