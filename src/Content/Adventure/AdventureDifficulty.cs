namespace Kesh.Content.Adventure;

[DictionaryTemplate(42, "adventureDifficulty", "AdventureDifficultys", "Приключение: Уровни сложности")]
public sealed partial class AdventureDifficulty : ContentEntity
{
    public partial Bonuses? BonusId { get; }
    public int Level;
}
