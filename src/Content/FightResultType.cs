/*
 * Distinguishes three fight outcomes; a default value is Nobody, not Defeat.
 */
namespace Kesh.Content;

public enum FightResultType
{
    Nobody = 0,
    Victory = 1,
    Defeat = 2,
}
