/*
 * Ties a difficulty level, which can't be negative, to a required bonus record; adventure bots
 * refer to these difficulties.
 */
namespace Kesh.Content.Adventure;

[DictionaryTemplate(42, "adventureDifficulty", "AdventureDifficultys", "Приключение: Уровни сложности")]
public sealed partial class AdventureDifficulty : ContentEntity
{
    [Required] public partial Bonuses? BonusId { get; }
    [AtLeast(0)] public int Level;
}
