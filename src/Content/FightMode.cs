/*
 * Distinguishes three kinds of fight; a default value counts as Duel.
 */
namespace Kesh.Content;

public enum FightMode
{
    Duel = 0,
    Coop = 1,
    Adventure = 2,
}
