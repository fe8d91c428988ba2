using System.Text.Json.Serialization;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>A participant in the <see cref="SharedState"/>.</summary>
public sealed class SharedPlayerStateInfo : INetworkSerializable
{
    public int PlayerId { get; set; }

    /// <summary>How often he may still leave the game's window.</summary>
    public int CollapseCount { get; set; }

    public float CollapseTimer { get; set; }

    /// <summary>The game's window is in front of him.</summary>
    public bool Focus { get; set; } = true;

    /// <summary>Cards that he could still place at his last squad update.</summary>
    public int LastSummons { get; set; }

    /// <summary>Of his shop cards. Stays on this machine.</summary>
    public int NextUniqId { get; set; }

    public bool IsReadyForFight { get; set; }

    /// <summary>He had his turn in this round. Stays on this machine.</summary>
    public bool WasPicked { get; set; }

    public bool IsPicked { get; set; }

    /// <summary>Seconds left.</summary>
    public float PickTimer { get; set; }

    public List<SquadUnitInfo> SquadInfo { get; set; } = [];

    /// <summary>Cards that he hasn't placed.</summary>
    public List<ShopCard> ShopCards { get; set; } = [];

    /// <summary>The last round for which the player was dealt cards; -1 before the first. Stays on this machine.</summary>
    public int DealtRound { get; private set; } = -1;

    /// <summary>Number of cards that the player had left when the last preparation ended. Stays on this machine.</summary>
    public int CardsLeft { get; set; }

    /// <summary>Cards that the player had in the previous round, in the hand or on the field. Stays on this machine.</summary>
    [JsonIgnore]
    public IReadOnlyCollection<DealtCard> LastCards { get; private set; } = [];

    /// <summary>Stays on this machine.</summary>
    [JsonIgnore]
    public Player? Player { get; set; }

    public int StartPickedTime { get; set; }

    public int FinishPickedTime { get; set; }

    /// <summary>Begins a round: what the player didn't place in the previous one is gone.</summary>
    public void Deal(int round, IEnumerable<ShopCard> hand)
    {
        LastCards = GetCards();
        DealtRound = round;
        ShopCards = [.. hand];
    }

    /// <summary>Finds a unit that the player can't have on the field; null if the whole squad consists of cards that they were dealt.</summary>
    public SquadUnitInfo? FindForeign(List<SquadUnitInfo> squad)
    {
        var (cards, seen) = (GetCards(), new HashSet<int>());
        foreach (var unit in squad)
        {
            if (unit.OwnerId != PlayerId || !seen.Add(unit.UniqId) || !cards.Contains(DealtCard.Of(unit)))
            {
                return unit;
            }
        }

        return null;
    }

    /// <summary>Whether a squad was possible in the previous round. Broken lines bring some too late.</summary>
    public bool WasPossible(List<SquadUnitInfo> squad) => squad.TrueForAll(unit => unit.OwnerId == PlayerId && LastCards.Contains(DealtCard.Of(unit)));

    /// <summary>
    /// Squad, hand, and how often he may still leave stay: this game has heard of them itself, and later. Who has none left has lost.
    /// </summary>
    public void Fill(SharedPlayerStateInfo other)
    {
        CollapseTimer = other.CollapseTimer;
        Focus = other.Focus;
        IsReadyForFight = other.IsReadyForFight;
        IsPicked = other.IsPicked;
        PickTimer = other.PickTimer;
        StartPickedTime = other.StartPickedTime;
        FinishPickedTime = other.FinishPickedTime;
    }

    public void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(PlayerId);
        writer.WritePacked(CollapseCount);
        writer.WritePacked(LastSummons);
        writer.Write(Focus);
        writer.Write(IsReadyForFight);
        writer.Write(IsPicked);
        writer.Write(CollapseTimer);
        writer.Write(PickTimer);
        writer.Write(SquadInfo);
        writer.Write(ShopCards);
        writer.Write(StartPickedTime);
        writer.Write(FinishPickedTime);
    }

    public void Deserialize(NetworkReader reader)
    {
        PlayerId = reader.ReadPacked();
        CollapseCount = reader.ReadPacked();
        LastSummons = reader.ReadPacked();
        Focus = reader.ReadBoolean();
        IsReadyForFight = reader.ReadBoolean();
        IsPicked = reader.ReadBoolean();
        CollapseTimer = reader.ReadSingle();
        PickTimer = reader.ReadSingle();
        reader.Read(SquadInfo);
        reader.Read(ShopCards);
        StartPickedTime = reader.ReadInt32();
        FinishPickedTime = reader.ReadInt32();
    }

    private HashSet<DealtCard> GetCards() => [.. ShopCards.Select(DealtCard.Of), .. SquadInfo.Select(DealtCard.Of)];

    /// <summary>A card that the master has dealt, wherever it is now.</summary>
    public readonly record struct DealtCard(int UniqId, int CardId, int LevelIndex)
    {
        public static DealtCard Of(ShopCard card) => new(card.UniqId, card.CardId, card.LevelIndex);

        public static DealtCard Of(SquadUnitInfo unit) => new(unit.UniqId, unit.CardUnitId, unit.LevelIndex);
    }
}
