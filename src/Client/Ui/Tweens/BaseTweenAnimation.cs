using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Tweens;

/// <summary>Small motions that authors described and states or windows play.</summary>
public abstract class BaseTweenAnimation : Component
{
    public abstract bool IsPlaying { get; }

    /// <summary>Returns the seconds that it takes.</summary>
    public abstract float PlaySequence(string sequenceName);

    public abstract float PlayAll();

    /// <summary>Leaves everything where it is.</summary>
    public abstract void StopAll();
}
