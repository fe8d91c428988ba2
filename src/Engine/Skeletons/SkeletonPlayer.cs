namespace Kesh.Engine.Skeletons;

/// <summary>Plays the animations of a skeleton and calculates its pose. Needs neither a node nor a window.</summary>
public sealed class SkeletonPlayer
{
    private SkeletonData.Motion? _motion;
    private SkeletonData.Motion? _over;
    private double _overTime;
    private double _time;
    private double _heardUntil;
    private float _mixed;
    private bool _isStale = true;
    private int _plays;

    public SkeletonPlayer(SkeletonData data)
    {
        Data = data;
        Pose = new SkeletonPose(data);
    }

    /// <summary>
    /// Raised with the name of an event when the current animation reaches it. In a group, only the events of the first
    /// figure count.
    /// </summary>
    public event Action<string>? Event;

    public SkeletonData Data { get; }

    public SkeletonPose Pose { get; }

    /// <summary>Name of the current animation, even after its end; null if there is none.</summary>
    public string? Animation => _motion?.Name;

    public bool IsLooping { get; private set; }

    /// <summary>Whether an animation that doesn't repeat has reached its end. False if there is no animation.</summary>
    public bool IsComplete => _motion != null && !IsLooping && _time >= _motion.Length;

    /// <summary>Time over which one animation blends into the next, in seconds; 0 changes at once.</summary>
    public float MixSeconds { get; set; } = 0.1f;

    /// <summary>
    /// Starts an animation from its beginning. If the skeleton doesn't have it, returns false and changes nothing.
    /// </summary>
    public bool Play(string? name, bool isLooping)
    {
        if (Data.Find(name) is not { } motion)
        {
            return false;
        }

        Show();
        _mixed = _motion == null ? MixSeconds : 0f;
        Pose.Keep();
        _motion = motion;
        IsLooping = isLooping;
        _time = 0;
        _heardUntil = -1;
        _isStale = true;
        _plays++;
        return true;
    }

    /// <summary>
    /// Plays an animation once on top of the current one, such as a flinch when a unit is hit. Does nothing while
    /// another animation is still playing on top. Returns false only if the skeleton doesn't have the animation.
    /// </summary>
    public bool PlayOver(string? name)
    {
        if (Data.Find(name) is not { } motion)
        {
            return false;
        }

        if (_over == null)
        {
            (_over, _overTime) = (motion, 0);
            _isStale = true;
        }

        return true;
    }

    /// <summary>Stops all animations and returns to the rest pose.</summary>
    public void Clear()
    {
        _motion = _over = null;
        _time = 0;
        _mixed = MixSeconds;
        _isStale = true;
        _plays++;
    }

    /// <summary>
    /// Advances the animations by the given number of seconds. Returns true if the pose may have changed.
    /// </summary>
    public bool Advance(float seconds)
    {
        if (_over != null)
        {
            _overTime += seconds;
            _over = _overTime < _over.Length ? _over : null;
            _isStale = true;
        }

        if (_motion == null || (IsComplete && _mixed >= MixSeconds))
        {
            return _isStale;
        }

        _time += seconds;
        _mixed += seconds;
        _isStale = true;
        TellEvents();
        return true;
    }

    /// <summary>Updates the pose if something has changed since the last call.</summary>
    public void Show()
    {
        if (_isStale)
        {
            _isStale = false;
            Pose.Set(_motion, _time, IsLooping, MixSeconds > 0f ? Math.Min(_mixed / MixSeconds, 1f) : 1f, _over, _overTime);
        }
    }

    private void TellEvents()
    {
        var from = _heardUntil;
        _heardUntil = _time;
        if (Event == null || _motion!.PerFigure[0] is not { Events.Length: > 0, Length: > 0f } animation)
        {
            return;
        }

        var plays = _plays;
        foreach (var (time, name) in animation.Events)
        {
            // A loop may have passed the event more than once since the previous frame. The event is still sent only
            // once.
            var passed = IsLooping
                ? Math.Floor((_time - time) / animation.Length) > Math.Floor((Math.Max(from, -1e-6) - time) / animation.Length)
                : time > from && time <= _time;
            if (passed && plays == _plays)
            {
                Event?.Invoke(name);
            }
        }
    }
}
