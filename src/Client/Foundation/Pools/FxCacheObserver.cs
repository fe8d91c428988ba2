using Kesh.Client.Foundation.Scene;
using Kesh.Engine.Particles;
using Kesh.Engine.Skeletons;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;

namespace Kesh.Client.Foundation.Pools;

/// <summary>
/// Starts a pooled effect anew and switches it off when all that it shows is over, which gives it back to its pool.
/// </summary>
public sealed class FxCacheObserver : Component, ILateUpdated
{
    private const float NotCounting = -1f;
    private const string IdleClip = "Idle";

    private readonly List<ParticleSystem> _particles = [];
    private readonly List<Skeleton> _skeletons = [];
    private readonly List<Animator> _animators = [];
    private Action<Node>? _onDisable;
    private bool _isHot;

    /// <summary>Seconds until the effect ends by itself; -1 while it doesn't. May be changed while it plays.</summary>
    public float WaitTime { get; set; } = NotCounting;

    /// <summary>Never ends by itself.</summary>
    public bool IsLoop { get; set; }

    public string AppearClip { get; set; } = "appear";

    public string LoopClip { get; set; } = "idle";

    public string DisappearClip { get; set; } = "";

    /// <summary>Called once, when the effect ends.</summary>
    public void SetOnDisableAction(Action<Node>? callback) => _onDisable = callback;

    /// <summary>Finds what there is to play, once.</summary>
    public void Heat()
    {
        if (_isHot)
        {
            return;
        }

        _isHot = true;
        Node.GetAllInChildren(_particles, includeInactive: true);
        Node.GetAllInChildren(_skeletons, includeInactive: true);
        Node.GetAllInChildren(_animators, includeInactive: true);
    }

    public void Init()
    {
        Heat();
        var duration = 0f;
        foreach (var particles in _particles)
        {
            particles.Clear();
            particles.Play();
            duration = Math.Max(duration, particles.Duration);
        }

        foreach (var skeleton in _skeletons)
        {
            // The loop follows in LateUpdate.
            if (!skeleton.Play(AppearClip, loop: false))
            {
                skeleton.PlayLoop(LoopClip);
            }

            duration = Math.Max(duration, skeleton.GetDuration(AppearClip) + skeleton.GetDuration(LoopClip));
        }

        foreach (var animator in _animators)
        {
            if (animator.HasClip(IdleClip))
            {
                animator.SetTrigger(IdleClip);
                duration = Math.Max(duration, animator.GetClipLength(IdleClip));
            }
        }

        WaitTime = IsLoop ? NotCounting : duration;
    }

    public void LateUpdate()
    {
        foreach (var skeleton in _skeletons)
        {
            if (skeleton.IsComplete && skeleton.Animation == AppearClip)
            {
                skeleton.PlayLoop(LoopClip);
            }
        }

        if (WaitTime <= NotCounting)
        {
            return;
        }

        WaitTime -= Stage.Loop.Clock.Delta;
        if (WaitTime <= 0f)
        {
            Release();
        }
    }

    public void Release()
    {
        WaitTime = NotCounting;
        var callback = _onDisable;
        _onDisable = null;
        callback?.Invoke(Node);
        Node.ActiveSelf = false;
    }

    /// <summary>Ends after the effect's last clip, or at once without one.</summary>
    public void Disappear()
    {
        var duration = 0f;
        foreach (var skeleton in _skeletons)
        {
            skeleton.Play(DisappearClip, loop: false);
            duration = Math.Max(duration, skeleton.GetDuration(DisappearClip));
        }

        WaitTime = duration;
        if (duration == 0f)
        {
            Release();
        }
    }
}
