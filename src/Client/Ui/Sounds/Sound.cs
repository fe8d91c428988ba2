using Kesh.Engine.Audio;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Sounds;

/// <summary>
/// One playing instance of a <see cref="SoundContainerConfig"/>. It fades in and out, switches clips and reports when
/// it has ended.
/// </summary>
public sealed class Sound : Component, IUpdated
{
    /// <summary>
    /// Largest accepted difference between the positions of two sounds that play in step, in seconds. Players can't
    /// hear it.
    /// </summary>
    private const float StepTolerance = 0.003f;

    private readonly List<object> _singleInstanceRefs = [];
    private Voice? _source;
    private Action<Sound>? _destroyCallback;
    private bool _paused;
    private bool _holdsContainer;
    private float? _limitTimer;
    private double? _loopResetTime;
    private float? _loopDelay;
    private float _clipVolume;
    private VolumeFade _fade;

    public SoundContainerConfig? Container { get; private set; }

    /// <summary>One of the objects for which the sound was requested.</summary>
    public object? Scope { get; private set; }

    /// <summary>
    /// Whether the sound is fading out before it ends. <see cref="Restore"/> can continue it, unless
    /// <see cref="Killing"/> is true.
    /// </summary>
    public bool Stopping { get; private set; }

    /// <summary>
    /// Whether the sound is fading out to make room for a newer one of the same container. It no longer counts towards
    /// the container's limit.
    /// </summary>
    public bool Killing { get; private set; }

    public int RefsCount => _singleInstanceRefs.Count;

    public float Volume => _source?.Volume ?? 0f;

    /// <summary>Position in the clip, in seconds.</summary>
    public float Position => _source?.Position ?? 0f;

    /// <summary>Name of the clip that is playing; empty if there is none.</summary>
    public string ClipName => _source?.Clip?.Name ?? "";

    public bool Paused
    {
        get => _paused;
        set
        {
            if (_paused != value)
            {
                _paused = value;
                _source?.IsPaused = value;
            }
        }
    }

    private FrameClock Clock => Stage.Loop.Clock;

    private float LocalDeltaTime => Container is { DenyPause: false } ? Clock.Delta : Clock.RealDelta;

    public void Init(Voice source) => _source = source;

    /// <param name="scope">
    /// The object for which the sound plays. If it is a node or component, a sound with
    /// <see cref="SoundContainerConfig.Settings3D"/> comes from its position.
    /// </param>
    /// <param name="immediately">Whether to skip the container's delay and fade-in.</param>
    /// <param name="pause">Whether the sound is paused from the start.</param>
    /// <param name="onDestroy">Called once when the sound has ended.</param>
    public void Play(SoundContainerConfig container, object scope, bool immediately, bool pause, Action<Sound> onDestroy)
    {
        _limitTimer = null;
        Container = container;
        Scope = scope;
        _destroyCallback = onDestroy;
        if (_source is not { } source)
        {
            return;
        }

        if ((scope as Node ?? (scope as Component)?.Node) is { } place)
        {
            source.Place = place.WorldPosition;
            Stage.Audio.ListenerPlace = Stage.Camera?.Node.WorldPosition ?? default;
        }

        source.Group = container.Group?.Asset?.Group;
        source.IsLooping = container.Loop;
        source.Priority = container.Priority;
        source.Space = container.Settings3D;
        Paused = pause;
        if (StartSource(container, immediately ? 0f : container.Delay, immediately ? 0f : container.FadeIn))
        {
            container.InstanceCount++;
            _holdsContainer = true;
        }
    }

    public void Stop(bool immediately) => Stop(immediately ? 0f : Container?.FadeOut ?? 0f);

    public void Stop(float fade)
    {
        // Nobody has heard the sound yet if the frame is unseen. It would be strange to hear only its end.
        if (fade <= 0f || Clock.IsUnseen)
        {
            ForceStop();
            return;
        }

        _limitTimer = fade;
        Stopping = true;
        _fade.Begin(Volume, 0f, fade);
    }

    /// <summary>Ends the sound to make room for a newer one of the same container.</summary>
    public void Kill()
    {
        if (Container is not { Decay: > 0f } container)
        {
            ForceStop();
            return;
        }

        _limitTimer = container.Decay;
        Stopping = true;
        Killing = true;
        ReleaseContainer();
        _fade.Begin(Volume, 0f, container.Decay, then: ForceStop);
    }

    /// <summary>Continues a sound that was fading out.</summary>
    public void Restore()
    {
        if (Killing)
        {
            Log.Error($"Sound is killing with container {Container}");
            return;
        }

        _limitTimer = null;
        Stopping = false;
        var time = Container?.ClipSwitchFadeIn ?? 0f;
        _fade.Begin(Volume, _clipVolume, time);
        if (time <= 0f)
        {
            _source?.Volume = _clipVolume;
        }
    }

    /// <summary>
    /// Moves to the same position in the clip as the other sound. Does nothing while one of the clips is still loading.
    /// </summary>
    public void KeepStepWith(Sound other)
    {
        if (_source is { Clip.IsReady: true } source && other._source is { Clip.IsReady: true }
            && MathF.Abs(Position - other.Position) > StepTolerance)
        {
            source.Position = other.Position;
        }
    }

    public void AddRef(object? scope)
    {
        if (scope != null && !_singleInstanceRefs.Contains(scope))
        {
            _singleInstanceRefs.Add(scope);
        }
    }

    public void ReleaseRef(object? scope)
    {
        if (scope != null && _singleInstanceRefs.Remove(scope) && Scope == scope && RefsCount > 0)
        {
            Scope = _singleInstanceRefs[0];
        }
    }

    public bool ContainsRef(object scope) => Scope == scope || _singleInstanceRefs.Contains(scope);

    public void Update()
    {
        if (_source is not { } source || _paused)
        {
            return;
        }

        if (_fade.Step(LocalDeltaTime, out var volume))
        {
            // The volume would change in audible steps.
            Stage.Loop.IsBusy = true;
            source.Volume = volume;
            _fade.End()?.Invoke();
        }

        if (_limitTimer <= 0f || !source.IsPlaying)
        {
            ForceStop();
            DestroyInternal();
            return;
        }

        _limitTimer -= LocalDeltaTime;
        PlanClipSwitch();
        if (_loopResetTime is { } reset && Clock.RealTime >= reset)
        {
            _loopResetTime = null;
            if (Container!.ClipSwitchFadeOut > 0f)
            {
                _fade.Begin(Volume, 0f, Container.ClipSwitchFadeOut, then: SwitchClip);
            }
            else
            {
                SwitchClip();
            }
        }
        else if (Container is { Loop: false, FadeOut: > 0f } container && _limitTimer == null && source.Clip!.IsReady
            && source.Clip.Length - source.Position is var rest && rest <= container.FadeOut)
        {
            Stop(Math.Max(rest, 0f));
        }
    }

    protected override void OnDestroy() => _source?.Dispose();

    private void SwitchClip()
    {
        if (Container is { } container)
        {
            StartSource(container, 0f, container.ClipSwitchFadeIn);
        }
    }

    private bool StartSource(SoundContainerConfig container, float delay, float fadeIn)
    {
        var item = container.GetClipItem(Stage.SystemLanguage);
        if (item?.Clip?.Asset is not { } clip)
        {
            Log.Error($"Clip missing in container {container.ConfigPath}");
            return false;
        }

        var source = _source!;
        source.Clip = clip;
        source.Pitch = item.Pitch;
        source.Volume = _clipVolume = item.Volume;
        _fade = default;
        if (fadeIn > 0f)
        {
            source.Volume = 0f;
            source.Play();
            _fade.Begin(0f, _clipVolume, fadeIn, delay);
        }
        else
        {
            source.Play(delay);
        }

        if (container.TimeLimit > 0f)
        {
            _limitTimer = container.TimeLimit + delay;
        }

        _loopResetTime = null;
        _loopDelay = container.LoopsCountBeforeResetClip > 0 ? delay : null;
        PlanClipSwitch();
        container.LastPlayTime = Clock.RealTime;
        return true;
    }

    /// <summary>
    /// Calculates when to switch to the next clip. Does nothing while the present clip is loading, because its length
    /// isn't known yet.
    /// </summary>
    private void PlanClipSwitch()
    {
        if (_loopDelay is { } delay && Container is { } container && _source!.Clip is { IsReady: true } clip)
        {
            var rounds = clip.Length * container.LoopsCountBeforeResetClip;
            _loopResetTime = Clock.RealTime + delay + rounds - Math.Min(container.ClipSwitchFadeOut, clip.Length);
            _loopDelay = null;
        }
    }

    private void ForceStop()
    {
        _source?.Clip = null;
        Paused = false;
        if (!Killing)
        {
            ReleaseContainer();
        }

        Killing = false;
    }

    private void ReleaseContainer()
    {
        // A sound whose clip was missing was never counted, so it must not reduce the count either.
        if (_holdsContainer)
        {
            Container!.InstanceCount--;
            _holdsContainer = false;
        }

        Container = null;
    }

    private void DestroyInternal()
    {
        _limitTimer = null;
        _loopResetTime = null;
        _loopDelay = null;
        Scope = null;
        Stopping = false;
        _source?.IsMuted = false;
        _fade = default;
        _singleInstanceRefs.Clear();
        ReleaseContainer();
        var callback = _destroyCallback;
        _destroyCallback = null;
        callback?.Invoke(this);
    }
}
