/*
 * Turns a cast into calls on the fight's events and on the units' views, and changes no hit points
 * or timers itself. The caster and the targets are handled by separate entry points, and a unit
 * without a view is skipped.
 */
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Talents;

/// <summary>
/// Shows a cast: the caster's animations, the visual effects on the caster and the targets, and the sound.
/// </summary>
internal static class CastPresentation
{
    public static void ShowCaster(FightState fight, TalentDef talent, BattleUnit caster)
    {
        // Stands before the view check, so that the event is raised even if the caster has no
        // view.
        if (!string.IsNullOrEmpty(talent.Record.UseSound))
        {
            fight.Events.TalentUsed(caster, talent);
        }

        if (caster.SafeView is not { } view)
        {
            return;
        }

        var record = talent.Record;
        if (talent.CastFrames > 0)
        {
            PlayAnimations(talent, caster, view);
        }

        if (!talent.CasterFx.IsEmpty)
        {
            view.AddFx(talent.CasterFx, fight.Talents, record.CastDuration);
        }

        if (record.HideCasterFxBeforeApply)
        {
            // The second argument is the rest of the cast: 0.6 for a duration of 1 and an apply
            // delay of 0.4.
            view.FadeFx(record.CastApplyDelay, record.CastDuration - record.CastApplyDelay);
        }
    }

    public static void ShowTargets(FightState fight, TalentDef talent, List<BattleUnit> targets)
    {
        if (talent.TargetFx.IsEmpty)
        {
            return;
        }

        foreach (var target in targets)
        {
            target.SafeView?.AddFx(talent.TargetFx, fight.Talents, talent.Record.CastApplyDelay);
        }
    }

    private static void PlayAnimations(TalentDef talent, BattleUnit caster, IUnitView view)
    {
        var initial = talent.Record.InitialCastAnimation;
        // The cast's length is the limit. Of 30 cast frames, a 12-frame initial animation leaves
        // 18 for the final one, while a 40-frame one is limited to 30 and leaves none.
        var initialFrames = int.Min(
            talent.CastFrames, LogicFrames.FromSeconds(caster.Card.Animations[initial ?? ""]));
        if (initialFrames > 0)
        {
            view.PlayOnce(initial!, initialFrames, AnimationPurpose.Plain);
        }

        var finalFrames = talent.CastFrames - initialFrames;
        if (finalFrames > 0 && !string.IsNullOrEmpty(talent.Record.CastAnimation))
        {
            view.PlayOnce(talent.Record.CastAnimation, finalFrames, AnimationPurpose.Talent);
        }
        else
        {
            caster.ResumeAnimation();
        }
    }
}
