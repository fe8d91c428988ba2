using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Tweens;

/// <summary>Plays small animations that are defined in the file of a view.</summary>
public abstract class BaseTweenAnimation : Component
{
    public abstract bool IsPlaying { get; }

    /// <summary>Plays the sequences with this name. Returns their duration in seconds.</summary>
    public abstract float PlaySequence(string sequenceName);

    public abstract float PlayAll();

    public abstract void StopAll();
}
