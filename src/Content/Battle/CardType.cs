/*
 * Defines the card kinds that fights use, with a parser that turns their names in the content into
 * enum values.
 */
namespace Kesh.Content.Battle;

public enum CardType
{
    None = 0,
    Unit = 1,
    Building = 2,
    Device = 3,
    Ranged = 4,
    Melee = 5,
    Castle = 6,
}

public static class CardTypeConstructor
{
    /// <summary>
    /// Matches the exact spelling, including case: "Unit" gives Unit, but "unit", null or an
    /// unknown word gives None.
    /// </summary>
    public static CardType Create(string text) => text switch
    {
        "Unit" => CardType.Unit,
        "Building" => CardType.Building,
        "Device" => CardType.Device,
        "Ranged" => CardType.Ranged,
        "Melee" => CardType.Melee,
        "Castle" => CardType.Castle,
        _ => CardType.None,
    };
}

/// <summary>An element of a list of card types.</summary>
public sealed partial class CardTypeStruct : ContentEntity
{
    [Inline] public CardTypeInfo Data;

    public sealed partial class CardTypeInfo : ContentEntity
    {
        /// <summary>
        /// Uses the same parser as Cards.CardType, so both accept the same names.
        /// </summary>
        [ParsedBy(typeof(CardTypeConstructor))] public CardType Value;
    }
}
