namespace Kesh.Client.Ui.Sounds;

/// <summary>Decides which sounds start and stop, and remembers the previous background music.</summary>
/// <remarks>
/// A scope is the object for which a sound plays, such as a node. If no scope is given, the sound system itself is the
/// scope.
/// </remarks>
public abstract class SoundSystemBase : IDisposable
{
    /// <summary>Pass this as the scope to stop a sound for all scopes.</summary>
    public static readonly object AllScopeObject = new();

    /// <summary>
    /// Maximum number of minor sounds that start in one displayed frame. After the game has stood still during a fight,
    /// all sounds that were missed would start at once.
    /// </summary>
    private const int MaxMinorStarts = 5;

    private readonly List<Sound> _current = [];
    private readonly Stack<SoundActionChainConfig> _history = [];
    private readonly Action<Sound> _onSoundDestroyed;
    private int _minorStarts;
    private double _lastMinorStart;

    protected SoundSystemBase() => _onSoundDestroyed = OnSoundDestroyed;

    /// <summary>The present sounds in the order in which they started.</summary>
    public IReadOnlyList<Sound> Current => _current;

    public bool IsPaused { get; private set; }

    /// <summary>The present time in real seconds.</summary>
    protected abstract double Now { get; }

    public void Execute(SoundActionChainConfig? chain, object? scope)
    {
        if (chain == null || !CanStartChain(chain))
        {
            return;
        }

        foreach (var low in chain.LowPriorityChains)
        {
            Stop(low.Asset, AllScopeObject);
        }

        foreach (var action in chain.Actions)
        {
            Execute(action, scope);
        }
    }

    public void Execute(SoundAction? action, object? scope)
    {
        if (action?.Type == SoundActionType.Stop)
        {
            Stop(action.Container.Asset, scope);
        }
        else
        {
            Play(action?.Container.Asset, scope);
        }
    }

    public bool CanStartChain(SoundActionChainConfig chain)
    {
        foreach (var high in chain.HiPriorityChains)
        {
            foreach (var action in high.Asset?.Actions ?? [])
            {
                if (action.Container.Asset is { } container && Find(container) != null)
                {
                    return false;
                }
            }
        }

        return true;
    }

    public void Play(SoundContainerConfig? container, object? scope)
    {
        if (container == null || container.IsTimeOverflow(Now))
        {
            return;
        }

        scope ??= this;
        if (container.SingleInstance)
        {
            var sound = container.InstanceCount > 0 ? Find(container) : Start(container, scope);
            if (sound is { Stopping: true })
            {
                sound.Restore();
            }

            sound?.AddRef(scope);
            return;
        }

        var isFull = container.IsLimitOverflow;
        if ((isFull && container.MaxSoundBehavior == MaxSoundBehavior.StealNewest) || (container is { IsMinor: true, Loop: false } && !CanStartMinor()))
        {
            return;
        }

        if (isFull)
        {
            Find(container)?.Kill();
        }

        Start(container, scope);
    }

    public void Stop(SoundContainerConfig? container, object? scope)
    {
        if (container != null)
        {
            StopFor(container, scope ?? this);
        }
    }

    public void Stop(SoundActionChainConfig? chain, object? scope)
    {
        foreach (var action in chain?.Actions ?? [])
        {
            Stop(action.Container.Asset, scope);
        }
    }

    public void Stop(object? scope) => StopFor(null, scope ?? this);

    public void StopSounds(bool music, bool immediately)
    {
        foreach (var sound in _current)
        {
            if (sound.Container?.IsMusic == music)
            {
                sound.Stop(immediately);
            }
        }
    }

    public void StopAll(bool immediately)
    {
        foreach (var sound in _current)
        {
            sound.Stop(immediately);
        }
    }

    /// <summary>Stops looping sounds at once, except for music.</summary>
    public void ResetSounds()
    {
        foreach (var sound in _current)
        {
            if (sound.Container is { Loop: true, IsMusic: false })
            {
                sound.Stop(immediately: true);
            }
        }
    }

    /// <summary>Pauses or continues all sounds. Sounds that start during a pause are paused, too.</summary>
    public void PauseAllSounds(bool pause)
    {
        if (IsPaused == pause)
        {
            return;
        }

        IsPaused = pause;
        foreach (var sound in _current)
        {
            sound.Paused = pause;
        }
    }

    /// <summary>Pauses or continues the sounds that are playing now, except for music.</summary>
    public void PauseCurrentSounds(bool pause)
    {
        foreach (var sound in _current)
        {
            if (sound.Container?.IsMusic == false)
            {
                sound.Paused = pause;
            }
        }
    }

    public bool BackgroundTo(SoundActionChainConfig? chain)
    {
        _history.TryPeek(out var top);
        if (chain == null || chain == top)
        {
            return false;
        }

        Stop(top, this);
        _history.Push(chain);
        Execute(chain, this);
        return true;
    }

    public bool BackgroundToPrevious()
    {
        if (_history.Count < 2)
        {
            return false;
        }

        Stop(_history.Pop(), this);
        Execute(_history.Peek(), this);
        return true;
    }

    public void BackgroundResetTo(SoundActionChainConfig? chain)
    {
        _history.TryPeek(out var top);
        _history.Clear();
        if (chain != null)
        {
            _history.Push(chain);
        }

        if (chain != top)
        {
            Stop(top, this);
            Execute(chain, this);
        }
    }

    public void BackgroundReset()
    {
        if (_history.TryPeek(out var top))
        {
            Stop(top, this);
            Execute(top, this);
        }
    }

    /// <summary>
    /// Returns how much quieter the music must be because of the sounds that are playing now, in decibels; 0 or less.
    /// </summary>
    protected float GetDuck()
    {
        var duck = 0f;
        foreach (var sound in _current)
        {
            duck = sound is { Stopping: false, Container: { } container } ? Math.Min(duck, container.Duck) : duck;
        }

        return duck;
    }

    /// <summary>Corrects the position of music that must stay in step with other music.</summary>
    protected void KeepStep()
    {
        foreach (var sound in _current)
        {
            if (sound.Container?.InStepWith?.Asset is { } leader && Find(leader) is { } music)
            {
                sound.KeepStepWith(music);
            }
        }
    }

    public abstract void Dispose();

    protected abstract Sound CreateSound();

    protected abstract void DestroySound(Sound sound);

    /// <summary>Counts a minor sound that is about to start. Returns false if it is one too many.</summary>
    private bool CanStartMinor()
    {
        // The time only changes between displayed frames.
        _minorStarts = _lastMinorStart.Equals(Now) ? _minorStarts + 1 : 1;
        _lastMinorStart = Now;
        return _minorStarts <= MaxMinorStarts;
    }

    private Sound Start(SoundContainerConfig container, object scope)
    {
        var sound = CreateSound();
        _current.Add(sound);
        sound.Play(container, scope, immediately: false, IsPaused, _onSoundDestroyed);
        return sound;
    }

    /// <summary>
    /// Finds the oldest sound that plays this container. Sounds that are fading out to make room for a newer one don't
    /// count.
    /// </summary>
    private Sound? Find(SoundContainerConfig container)
    {
        foreach (var sound in _current)
        {
            if (sound.Container == container)
            {
                return sound;
            }
        }

        return null;
    }

    /// <param name="container">The container to stop; null for all containers.</param>
    /// <param name="scope">The scope that no longer needs the sound.</param>
    private void StopFor(SoundContainerConfig? container, object scope)
    {
        foreach (var sound in _current)
        {
            if (sound.Container is not { } playing || (container != null && playing != container))
            {
                continue;
            }

            if (scope == AllScopeObject)
            {
                sound.Stop(immediately: false);
            }
            else if (playing.SingleInstance && sound.ContainsRef(scope))
            {
                sound.ReleaseRef(scope);
                if (sound.RefsCount == 0)
                {
                    sound.Stop(immediately: false);
                }
            }
            else if (!playing.SingleInstance && sound.Scope == scope)
            {
                sound.Stop(immediately: false);
            }
        }
    }

    private void OnSoundDestroyed(Sound sound)
    {
        _current.Remove(sound);
        DestroySound(sound);
    }
}
