/*
 * Compares the shows of cards and buffs with the talents and effects in the store that would set
 * them off. Check is an iterator: it does its work only while the caller enumerates the sentences.
 */
using Kesh.Content.Battle;
using Kesh.Content.Battle.Buffs;
using Kesh.Content.Battle.Talents;
using Kesh.Content.Battle.Targeting;
using Kesh.Content.Facts;

namespace Kesh.Content.Compiler.Rules;

/// <summary>Finds effects of cards and buffs that no fight would ever show.</summary>
public static class ShowRules
{
    /// <summary>Returns a sentence for each mistake.</summary>
    public static IEnumerable<string> Check(CardShows shows, Storage storage)
    {
        foreach (var (id, show) in shows.Cards)
        {
            // The card is looked up only if its show has a "bounce", and there is no fallback for
            // an id that the store lacks.
            if (show.Bounce != null && !storage.Cards[id].Talents.Any(IsResisted))
            {
                yield return $"The card {id} has a \"bounce\", but no talent for blows on the run that excludes a group of cards";
            }
        }

        foreach (var (id, show) in shows.Buffs)
        {
            if (show.Loss != null && !storage.CardBuffs[id].Conf.Effects.Exists(static effect => effect.Effects is DeactivateEffectGroupImpactEffectInfo))
            {
                yield return $"The buff {id} has a \"loss\", but removes no other buffs";
            }
        }
    }

    /// <summary>
    /// The single predicate is checked together with the list; one inverted group condition in
    /// either is enough.
    /// </summary>
    private static bool IsResisted(CardTalents? talent) =>
        talent is { Conf.Trigger: DamageEnemyOnRunTriggerInfo }
        && talent.Conf.TargetPredicates.Append(talent.Conf.TargetPredicate).Any(static predicate =>
            predicate.Data.Conditions.Exists(static condition => condition is { Condition: MechanicGroupCondition, Invert: true }));
}
