using Kesh.Simulation.Definitions;

namespace Kesh.Simulation.Units;

/// <summary>
/// The picture of one unit, as the fight calls it. The view reads the rest from its <see cref="BattleUnit"/> when it is
/// drawn: position, direction, team, hit points at the start. Nothing it answers changes the fight.
/// </summary>
public interface IUnitView
{
    /// <summary>The main skeleton shows something: a loop, or an animation that isn't over.</summary>
    bool IsMainAnimationPlaying { get; }

    void SetMaxHp(int value);

    void SetHp(int value);

    /// <summary>The unit changed sides: show the face and bar of its new team.</summary>
    void ShowSide();

    /// <summary>A figure fell; so many are left.</summary>
    void LoadSubunitAnimations(int aliveSubunits);

    void SetGhostlyEnabled(bool enabled);

    /// <summary>The unit stands somewhere else from now on, without a way between.</summary>
    void Jump();

    /// <summary>Loops an animation from the end of what is queued; nothing when that loop runs already.</summary>
    void PlayLoop(string name);

    /// <summary>
    /// Queues an animation, cut after a number of logic frames (0: whole). For any purpose but
    /// <see cref="AnimationPurpose.Plain"/> its end calls <see cref="BattleUnit.ResumeAnimation"/>.
    /// </summary>
    void PlayOnce(string name, int limitFrames, AnimationPurpose purpose);

    /// <summary>Doesn't wait any longer for an animation of this purpose, if one runs.</summary>
    void EndAnimation(AnimationPurpose purpose);

    void PlayIdleToWalk();

    void PlayDamageEffect();

    /// <summary>The unit died. <see cref="Release"/> follows after the death's length.</summary>
    void PlayDeath();

    void PlayFadeOut();

    void PlayFadeIn();

    /// <summary>Fades the unit's effects out over some seconds, then in again over some more.</summary>
    void FadeFx(float outSeconds, float inSeconds);

    /// <param name="fx">What to show, for one's own unit and for an opponent's.</param>
    /// <param name="owner">Who asks for it; <see cref="RemoveFx"/> names him again.</param>
    /// <param name="seconds">0 or less: as long as the effect itself lasts. Not a number: until it is removed.</param>
    void AddFx(in FxPaths fx, object owner, float seconds);

    void RemoveFx(object owner);

    /// <summary>Once a logic frame.</summary>
    void UpdateFx();

    void ClearFx();

    /// <summary>How fast the fight runs now; 1 is the ordinary speed.</summary>
    void SetAnimationSpeed(float speed);

    /// <summary>The unit is gone. A view still fading may finish first.</summary>
    void Release();
}

/// <summary>Why an animation is played once.</summary>
public enum AnimationPurpose
{
    /// <summary>Nothing follows from its end.</summary>
    Plain,
    Attack,
    Talent,
    Buff,
}
