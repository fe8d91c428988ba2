using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Rooms;

namespace Kesh.Client.User;

/// <summary>A card with its level and a number of copies.</summary>
public sealed class CardInfo : INetworkSerializable, IGridCell
{
    private Leagues? _league;

    public CardInfo()
    {
    }

    public CardInfo(Cards? card, int cardId, int levelIndex) => (Card, CardId, LevelIndex) = (card, cardId, levelIndex);

    /// <summary>Creates the card at the start level of its rarity. Its <see cref="Count"/> is 0.</summary>
    public CardInfo(Cards card)
        : this(card, card.Id, card.Rarity?.StartLevel ?? 0)
    {
    }

    public int CardId { get; set; }

    /// <summary>Number of copies, without those that were used for upgrades.</summary>
    public int Count { get; set; }

    /// <summary>The card's level, from 0.</summary>
    public int LevelIndex { get; set; }

    public Cards? Card { get; set; }

    public Leagues? League => _league ??= Card?.Storage.FindLeagueByCardId(Card.Id);

    int IGridCell.Id => CardId;

    /// <summary>Gold that the next upgrade costs; 0 at the highest level.</summary>
    public int GetUpgradeGoldCost() => Card?.Rarity?.GetUpgradeGoldCost(LevelIndex) ?? 0;

    /// <summary>Number of copies that the next upgrade costs; 0 at the highest level.</summary>
    public int GetUpgradeCardCost() => Card?.Rarity?.GetUpgradeCardCost(LevelIndex) ?? 0;

    public int GetCurrentHp() => Card?.Rarity?.GetCurrentHp(Card, LevelIndex) ?? 0;

    public int GetCurrentDamage() => Card?.Rarity?.GetCurrentDamage(Card, LevelIndex) ?? 0;

    public CardInfo Clone() => new(Card, CardId, LevelIndex) { Count = Count };

    IGridCell IGridCell.Clone() => Clone();

    public void Serialize(NetworkWriter writer)
    {
        writer.WritePackedUInt32((uint)CardId);
        writer.WritePackedUInt32((uint)Count);
        writer.WritePackedUInt32((uint)LevelIndex);
    }

    public void Deserialize(NetworkReader reader)
    {
        CardId = (int)reader.ReadPackedUInt32();
        Count = (int)reader.ReadPackedUInt32();
        LevelIndex = (int)reader.ReadPackedUInt32();
    }
}
