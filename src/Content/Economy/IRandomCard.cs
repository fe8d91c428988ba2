namespace Kesh.Content.Economy;

/// <summary>Some cards of a rarity, which ones is left to chance.</summary>
public interface IRandomCard
{
    CardRarity? CardRarity { get; }

    string CountText { get; }
}
