using Kesh.Engine.Skeletons;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <summary>
/// Plays an animation only while at least one caller needs it. A caller that needs the animation calls
/// <see cref="Retain"/>, and later <see cref="Release"/>.
/// </summary>
public sealed class AnimationFreezer : IDisposable
{
    private Skeleton? _animation;
    private int _counter;

    public AnimationFreezer(Skeleton animation)
    {
        _animation = animation;
        Update();
    }

    public void Retain()
    {
        _counter++;
        Update();
    }

    public void Release()
    {
        _counter--;
        Update();
    }

    public void Dispose() => _animation = null;

    private void Update()
    {
        if (_animation != null)
        {
            _animation.TimeScale = _counter == 0 ? 0f : 1f;
        }
    }
}
