using Kesh.Engine.Skeletons;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <summary>
/// Plays an animation only while at least one caller needs it. Callers tell this with <see cref="Retain"/> and
/// <see cref="Release"/>.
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
