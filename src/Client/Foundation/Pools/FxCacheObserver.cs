using Kesh.Client.Foundation.Scene;
using Kesh.Engine.Particles;
using Kesh.Engine.Skeletons;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;

namespace Kesh.Client.Foundation.Pools;

/// <summary>
/// Restarts a pooled effect and switches it off when all its animations are over. Switching it off returns the effect
/// to its pool.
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

    /// <summary>
    /// Time until the effect ends, in seconds; -1 if it doesn't end by itself. It may be changed while the effect is
    /// running.
    /// </summary>
    public float WaitTime { get; set; } = NotCounting;

    /// <summary>Whether the effect never ends by itself.</summary>
    public bool IsLoop { get; set; }

    public string AppearClip { get; set; } = "appear";

    public string LoopClip { get; set; } = "idle";

    public string DisappearClip { get; set; } = "";

    /// <summary>Sets a callback that is called once, when the effect ends.</summary>
    public void SetOnDisableAction(Action<Node>? callback) => _onDisable = callback;

    /// <summary>Collects the effect's particles and animations. Only the first call does anything.</summary>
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
            // If there is no appearing animation, start the loop at once. Otherwise LateUpdate starts it afterwards.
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

    /// <summary>
    /// Plays the <see cref="DisappearClip"/> and then ends the effect. Without such an animation, it ends at once.
    /// </summary>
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
