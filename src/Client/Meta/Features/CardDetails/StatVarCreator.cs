/*
 * Turns a card and a level index into the named values that stat formulas read. CardWindow calls
 * CreateVars twice, for the shown level and the next one, and StatsContainer evaluates the
 * formulas against these sets. Speed and range go in as finished text, so a formula receives a
 * phrase or a formatted number there, not the raw value.
 */
using Kesh.Content;
using Kesh.Content.Battle;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <summary>Creates the variables for formulas in the content: the values of a card at a level, by name.</summary>
public static class StatVarCreator
{
    private const float LowSpeedValue = 1f;
    private const float MediumSpeedValue = 1.6f;
    private const float HighSpeedValue = 2.1f;
    private const float TheHighestSpeedValue = 4.1f;

    /// <summary>Longest range that counts as close combat, in rows of cells.</summary>
    private const float CloseDistance = 0.5f;

    private const string LowSpeedPhrase = "LowSpeed";
    private const string MediumSpeedPhrase = "MediumSpeed";
    private const string HighSpeedPhrase = "HighSpeed";
    private const string TheHighestSpeedPhrase = "TheHighestSpeed";

    private static readonly (float Speed, string Phrase)[] SpeedWords =
    [
        (TheHighestSpeedValue, TheHighestSpeedPhrase), (HighSpeedValue, HighSpeedPhrase),
        (MediumSpeedValue, MediumSpeedPhrase), (LowSpeedValue, LowSpeedPhrase),
    ];

    /// <summary>
    /// Only level, hp and damage depend on the level passed in. Without a rarity, hp and damage
    /// stay at the card's base values.
    /// </summary>
    public static Dictionary<string, object> CreateVars(Cards card, int level) => new()
    {
        ["level"] = level,
        ["hp"] = card.Rarity?.GetCurrentHp(card, level) ?? card.Hp,
        ["damage"] = card.Rarity?.GetCurrentDamage(card, level) ?? card.Damage,
        ["attack_speed"] = card.AttackCooldown,
        ["speed"] = GetSpeedAsText(card.Speed, card.Storage),
        ["range"] = GetRangeAsText(card.AttackDistance, card.Storage),
        [StatsContainer.SquadCount] = card.SubunitsNumber,
    };

    public static string GetSpeedAsText(float speed, Storage storage)
    {
        foreach (var (value, phrase) in SpeedWords)
        {
            // The tolerance is relative and absorbs float rounding: near 1.6 it is about
            // 0.0000016, so 1.61 matches no phrase and is shown as a number.
            if (MathF.Abs(speed - value) <= 1e-6f * MathF.Max(MathF.Abs(speed), value))
            {
                return storage.GetPhrase(phrase);
            }
        }

        return storage.GetFormattedNumber(speed);
    }

    public static string GetRangeAsText(float attackDistance, Storage storage) => attackDistance <= CloseDistance
        ? storage.GetPhrase("CardPopup_tmp_13")
        : storage.GetFormattedNumber(attackDistance);
}
