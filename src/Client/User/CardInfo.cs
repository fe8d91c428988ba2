using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Rooms;

namespace Kesh.Client.User;

/// <summary>A card as somebody owns it: how many copies, at which level.</summary>
public sealed class CardInfo : INetworkSerializable, IGridCell
{
    private Leagues? _league;

    public CardInfo()
    {
    }

    public CardInfo(Cards? card, int cardId, int levelIndex) => (Card, CardId, LevelIndex) = (card, cardId, levelIndex);

    /// <summary>The card as a player first gets it, without a copy to spare.</summary>
    public CardInfo(Cards card)
        : this(card, card.Id, card.Rarity?.StartLevel ?? 0)
    {
    }

    public int CardId { get; set; }

    /// <summary>Copies beyond those that went into the level.</summary>
    public int Count { get; set; }

    /// <summary>From 0.</summary>
    public int LevelIndex { get; set; }

    public Cards? Card { get; set; }

    /// <summary>The league that unlocks the card.</summary>
    public Leagues? League => _league ??= Card?.Storage.FindLeagueByCardId(Card.Id);

    int IGridCell.Id => CardId;

    /// <summary>0 at the highest level.</summary>
    public int GetUpgradeGoldCost() => Card?.Rarity?.GetUpgradeGoldCost(LevelIndex) ?? 0;

    /// <summary>In copies; 0 at the highest level.</summary>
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
