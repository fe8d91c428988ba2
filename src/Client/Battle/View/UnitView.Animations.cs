using Kesh.Content.Battle;
using Kesh.Core.Events;
using Kesh.Engine.Skeletons;
using Kesh.Runtime;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.View;

/// <content>The unit's animations.</content>
public sealed partial class UnitView
{
    private const string CheerAnimationName = "talent";

    private string _lastAppliedSequence = "";
    private float _levelUpLeft;

    public string AttackAnimationName { get; init; } = UnitAnimationNames.Attack;

    public string WalkAnimationName { get; init; } = UnitAnimationNames.Walk;

    public string IdleAnimationName { get; init; } = UnitAnimationNames.Idle;

    public IReadOnlyList<UnitAnimationSequence> AnimationSequences { get; init; } = [];

    /// <summary>Whether an animation is playing. This is also true between two queued animations.</summary>
    public bool IsMainAnimationPlaying => _animations.IsBusy || MainAnimation is { IsPlaying: true };

    public void PlayLoop(string name)
    {
        if (State == Presence.Standing && MainAnimation?.HasAnimation(name) == true)
        {
            _animations.PlayLoop(name);
        }
    }

    public void PlayDefaultIdle() => PlayLoop(IdleAnimationName);

    public void PlayOnce(string name, int limitFrames = 0, AnimationPurpose purpose = AnimationPurpose.Plain)
    {
        if (State != Presence.Standing || MainAnimation is not { } main || !main.HasAnimation(name))
        {
            return;
        }

        if (_services.Tweaks.EnableUnitViewLogs.Value && UniqId > 0)
        {
            Log.Info($"#{BattleUnit.MakeCode(Card!.TechnicalName, UniqId)}# plays {name}");
        }

        var frames = LogicFrames.FromSeconds(main.GetDuration(name));
        _animations.PlayOnce(name, int.Max(1, limitFrames > 0 ? int.Min(frames, limitFrames) : frames), purpose);
    }

    public void EndAnimation(AnimationPurpose purpose)
    {
        _animations.End(purpose);
        if (purpose == AnimationPurpose.Attack)
        {
            _motion.CancelBlow();
        }
    }

    /// <summary>
    /// Queues the parts of a sequence. Does nothing if the previous call was for the same sequence. Returns the length
    /// of the parts that don't loop, in logic frames.
    /// </summary>
    public int ApplyAnimSequence(string sequenceName)
    {
        if (sequenceName == _lastAppliedSequence)
        {
            return 0;
        }

        _lastAppliedSequence = sequenceName;
        foreach (var sequence in AnimationSequences)
        {
            if (sequence.Name != sequenceName)
            {
                continue;
            }

            foreach (var part in sequence.Animations)
            {
                if (part.Loop)
                {
                    PlayLoop(part.Name);
                }
                else
                {
                    PlayOnce(part.Name);
                }
            }

            return sequence.GetFramesCount(MainAnimation);
        }

        return 0;
    }

    /// <summary>Lets the unit repeat its talent animation, if it has one, until it leaves the field.</summary>
    public void Cheer()
    {
        if (State != Presence.Standing)
        {
            return;
        }

        _hasWon = true;
        _animations.Clear();
        PlayLoop(MainAnimation?.HasAnimation(CheerAnimationName) == true ? CheerAnimationName : IdleAnimationName);
    }

    /// <summary>
    /// Returns the length of an animation in seconds; 0 if the unit doesn't have it, or while the ghost is shown.
    /// </summary>
    public float GetAnimationDuration(string name) => MainAnimation == null ? 0f : Front.GetDuration(name);

    public void SetAnimationSpeed(float speed)
    {
        // Set the speed of both skeletons, because the unit shows the other one when it changes sides.
        Front.TimeScale = Back.TimeScale = _isFrozen ? 0f : speed;
        _motion.Speed = speed;
    }

    /// <summary>Does nothing, because the animations for standing and walking blend into each other.</summary>
    public void PlayIdleToWalk()
    {
    }

    /// <summary>Shows a star in front of the unit's feet. If there is already one, it starts again.</summary>
    public void PlayLevelUp()
    {
        LevelUpAnimation.Node.ActiveSelf = true;
        LevelUpAnimation.Play("appear", loop: false);
        _levelUpLeft = LevelUpAnimation.GetDuration("appear");
        Streams.Raise(BattleSoundEvent.LevelUp, this);
    }
}

/// <summary>Animations that are played one after the other, under one name.</summary>
public sealed record UnitAnimationSequence(string Name, IReadOnlyList<UnitAnimationInfo> Animations)
{
    /// <summary>Returns the length of all parts that don't loop, in logic frames.</summary>
    public int GetFramesCount(Skeleton? skeleton)
    {
        var seconds = 0f;
        foreach (var part in Animations)
        {
            seconds += part.Loop ? 0f : skeleton?.GetDuration(part.Name) ?? 0f;
        }

        return LogicFrames.FromSeconds(seconds);
    }
}

public sealed record UnitAnimationInfo(string Name, bool Loop);
