namespace Kesh.Content.Economy;

/// <summary>
/// Copies of a card that is usually drawn at random from a rarity. A <see cref="Bonus.BonusCard"/> can name a certain
/// card instead; its rarity may then be null.
/// </summary>
public interface IRandomCard
{
    CardRarity? CardRarity { get; }

    string CountText { get; }
}
