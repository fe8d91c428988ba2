namespace Kesh.Content.Economy;

/// <summary>
/// Copies of one card, which is usually drawn at random from a rarity. A <see cref="Bonus.BonusCard"/> can also name
/// the card itself; its rarity may then be null.
/// </summary>
public interface IRandomCard
{
    CardRarity? CardRarity { get; }

    string CountText { get; }
}
