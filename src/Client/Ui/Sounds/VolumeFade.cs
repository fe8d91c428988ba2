namespace Kesh.Client.Ui.Sounds;

/// <summary>Changes a volume gradually, after an optional delay. Does nothing until <c>Begin</c> is called.</summary>
internal struct VolumeFade
{
    private float _start;
    private float _target;
    private float _time;
    private float _delay;
    private float _timer;
    private Action? _then;

    public void Begin(float start, float target, float time, float delay = 0f, Action? then = null) =>
        (_start, _target, _time, _delay, _timer, _then) = (start, target, time, delay, 0f, then);

    /// <summary>Advances the fade. Returns false while the volume doesn't change.</summary>
    public bool Step(float delta, out float volume)
    {
        volume = _target;
        if (_time < 1e-6f || _timer >= _delay + _time)
        {
            return false;
        }

        _timer += delta;
        volume = float.Lerp(_start, _target, Math.Clamp((_timer - _delay) / _time, 0f, 1f));
        return _timer >= _delay;
    }

    /// <summary>
    /// Returns the action to run after the fade. The action is returned only once, on the first call after the fade has
    /// ended; otherwise the result is null.
    /// </summary>
    public Action? End()
    {
        if (_timer < _delay + _time)
        {
            return null;
        }

        var then = _then;
        _then = null;
        return then;
    }
}
