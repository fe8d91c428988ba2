/*
 * Wraps one unit's view so that code in the fight can call it without handling exceptions. Calls
 * without a result go through Tell, which forwards them at once and turns an exception into a
 * report to the GuardedEvents that created the wrapper. The animation query needs its own try
 * block, because it must return something even when the view fails. The wrapper keeps no state
 * besides the two references.
 */
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Watching;

/// <summary>Passes calls on to the view of a unit and logs its exceptions.</summary>
internal sealed class GuardedView(IUnitView view, GuardedEvents events) : IUnitView
{
    /// <summary>The wrapped view.</summary>
    public IUnitView View => view;

    public bool IsMainAnimationPlaying
    {
        get
        {
            try
            {
                return view.IsMainAnimationPlaying;
            }
            catch (Exception error)
            {
                events.Report(error);
                // A view that can't answer counts as still playing, so the caller gets a definite
                // value instead of an exception.
                return true;
            }
        }
    }

    public void SetMaxHp(int value) => Tell(static (v, hp) => v.SetMaxHp(hp), value);

    public void SetHp(int value) => Tell(static (v, hp) => v.SetHp(hp), value);

    /// <summary>
    /// The 0 only fills Tell's argument; the lambda ignores it.
    /// </summary>
    public void ShowSide() => Tell(static (v, _) => v.ShowSide(), 0);

    public void LoadSubunitAnimations(int aliveSubunits) =>
        Tell(static (v, count) => v.LoadSubunitAnimations(count), aliveSubunits);

    public void SetGhostlyEnabled(bool enabled) => Tell(static (v, on) => v.SetGhostlyEnabled(on), enabled);

    public void Jump() => Tell(static (v, _) => v.Jump(), 0);

    public void PlayLoop(string name) => Tell(static (v, loop) => v.PlayLoop(loop), name);

    /// <summary>
    /// The three values travel as one tuple, since the static lambda can't capture the parameters.
    /// </summary>
    public void PlayOnce(string name, int limitFrames, AnimationPurpose purpose) =>
        Tell(static (v, i) => v.PlayOnce(i.name, i.limitFrames, i.purpose), (name, limitFrames, purpose));

    public void EndAnimation(AnimationPurpose purpose) => Tell(static (v, p) => v.EndAnimation(p), purpose);

    public void PlayIdleToWalk() => Tell(static (v, _) => v.PlayIdleToWalk(), 0);

    public void PlayDamageEffect() => Tell(static (v, _) => v.PlayDamageEffect(), 0);

    public void PlayDeath() => Tell(static (v, _) => v.PlayDeath(), 0);

    public void PlayFadeOut() => Tell(static (v, _) => v.PlayFadeOut(), 0);

    public void PlayFadeIn() => Tell(static (v, _) => v.PlayFadeIn(), 0);

    public void FadeFx(float outSeconds, float inSeconds) =>
        Tell(static (v, i) => v.FadeFx(i.outSeconds, i.inSeconds), (outSeconds, inSeconds));

    /// <summary>
    /// The effect is copied out of the in parameter, but the owner is passed on as the same object,
    /// which RemoveFx needs to find the effect again. Special values of seconds, such as NaN,
    /// arrive unchanged.
    /// </summary>
    public void AddFx(in FxPaths fx, object owner, float seconds) =>
        Tell(static (v, i) => v.AddFx(i.fx, i.owner, i.seconds), (fx, owner, seconds));

    public void RemoveFx(object owner) => Tell(static (v, o) => v.RemoveFx(o), owner);

    public void UpdateFx() => Tell(static (v, _) => v.UpdateFx(), 0);

    public void ClearFx() => Tell(static (v, _) => v.ClearFx(), 0);

    public void SetAnimationSpeed(float speed) => Tell(static (v, s) => v.SetAnimationSpeed(s), speed);

    public void Release() => Tell(static (v, _) => v.Release(), 0);

    /// <summary>
    /// An exception ends only the current call. The view isn't dropped after a failure, so the next
    /// call reaches it as usual, and a view that fails each time is reported each time.
    /// </summary>
    private void Tell<T>(Action<IUnitView, T> tell, T what)
    {
        try
        {
            tell(view, what);
        }
        catch (Exception error)
        {
            events.Report(error);
        }
    }
}
