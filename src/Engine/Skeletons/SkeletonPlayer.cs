namespace Kesh.Engine.Skeletons;

/// <summary>Plays one animation after the other on a skeleton's pose, without a node or a window.</summary>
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

    /// <summary>Told of the events that an animation passes. A group's first figure speaks for all.</summary>
    public event Action<string>? Event;

    public SkeletonData Data { get; }

    public SkeletonPose Pose { get; }

    /// <summary>Name of the animation that plays or has ended last; none after <see cref="Clear"/>.</summary>
    public string? Animation => _motion?.Name;

    public bool IsLooping { get; private set; }

    /// <summary>An animation that plays once has reached its end. False without any.</summary>
    public bool IsComplete => _motion != null && !IsLooping && _time >= _motion.Length;

    /// <summary>Seconds in which one animation passes into the next; 0 jumps.</summary>
    public float MixSeconds { get; set; } = 0.1f;

    /// <summary>Starts an animation from its beginning. False, and nothing changes, when the skeleton lacks it.</summary>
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
    /// Adds an animation once to whatever else plays, such as a start after a blow. One that is asked for while another
    /// still runs is left out. False when the skeleton lacks it.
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

    /// <summary>Back to rest, with nothing playing.</summary>
    public void Clear()
    {
        _motion = _over = null;
        _time = 0;
        _isStale = true;
        _plays++;
    }

    /// <summary>Lets time pass; true when the pose may have changed.</summary>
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

    /// <summary>Brings the pose up to date; costs nothing when it is.</summary>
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
            // How often the event's time lies between the last frame and this one; told once all the same.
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
