using Kesh.Simulation.Definitions;

namespace Kesh.Simulation.Units;

/// <summary>
/// Shows a unit on screen. The fight calls these methods when something happens to the unit. The view reads other
/// values, such as the unit's position and team, from its <see cref="BattleUnit"/>. Nothing that it returns changes the
/// fight.
/// </summary>
public interface IUnitView
{
    /// <summary>Whether the main skeleton is playing a loop, or an animation that hasn't ended.</summary>
    bool IsMainAnimationPlaying { get; }

    void SetMaxHp(int value);

    void SetHp(int value);

    /// <summary>
    /// Called when the unit has changed sides. Shows it from the front or the back, and with the health bar of its new
    /// team.
    /// </summary>
    void ShowSide();

    /// <summary>
    /// Called when one of the unit's figures has died and others are left. <paramref name="aliveSubunits"/> is their
    /// number.
    /// </summary>
    void LoadSubunitAnimations(int aliveSubunits);

    void SetGhostlyEnabled(bool enabled);

    /// <summary>Called when the unit has jumped to another place, for example by a teleport.</summary>
    void Jump();

    /// <summary>
    /// Plays an animation again and again, after the animations that are already queued. Does nothing if this loop is
    /// already running.
    /// </summary>
    void PlayLoop(string name);

    /// <summary>
    /// Queues an animation. It is cut off after <paramref name="limitFrames"/> logic frames; 0 plays all of it. Its end
    /// calls <see cref="BattleUnit.ResumeAnimation"/>, unless the purpose is <see cref="AnimationPurpose.Plain"/>.
    /// </summary>
    void PlayOnce(string name, int limitFrames, AnimationPurpose purpose);

    /// <summary>Ends the current animation if it has this purpose.</summary>
    void EndAnimation(AnimationPurpose purpose);

    void PlayIdleToWalk();

    void PlayDamageEffect();

    /// <summary>
    /// Called when a unit that can attack has died. <see cref="Release"/> follows later. Other units are released
    /// without this call.
    /// </summary>
    void PlayDeath();

    void PlayFadeOut();

    void PlayFadeIn();

    /// <summary>Fades the visual effects on the unit out, and then in again. Both times are in seconds.</summary>
    void FadeFx(float outSeconds, float inSeconds);

    /// <param name="fx">The visual effect, as it looks for units of the viewer's side and for all others.</param>
    /// <param name="owner">The object that asks for the effect. <see cref="RemoveFx"/> needs the same object.</param>
    /// <param name="seconds">
    /// Time for which the effect is shown. 0 or less means its own length, and NaN means until it is removed.
    /// </param>
    void AddFx(in FxPaths fx, object owner, float seconds);

    void RemoveFx(object owner);

    /// <summary>Called once in each logic frame while the unit is in the fight.</summary>
    void UpdateFx();

    void ClearFx();

    /// <summary>Sets the current speed of the fight; 1 is normal.</summary>
    void SetAnimationSpeed(float speed);

    /// <summary>Called when the unit doesn't need the view any more.</summary>
    void Release();
}

/// <summary>The reason for playing an animation once.</summary>
public enum AnimationPurpose
{
    /// <summary>Nothing depends on the end of the animation.</summary>
    Plain,
    Attack,
    Talent,
    Buff,
}
