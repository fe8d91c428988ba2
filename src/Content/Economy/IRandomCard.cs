namespace Kesh.Content.Economy;

/// <summary>A number of random cards of one rarity.</summary>
public interface IRandomCard
{
    CardRarity? CardRarity { get; }

    string CountText { get; }
}
