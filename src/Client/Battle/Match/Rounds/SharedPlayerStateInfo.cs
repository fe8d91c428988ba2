using System.Text.Json.Serialization;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>State of one participant in the <see cref="SharedState"/>.</summary>
public sealed class SharedPlayerStateInfo : INetworkSerializable
{
    public int PlayerId { get; set; }

    /// <summary>
    /// Remaining number of times that the player can minimize the game's window. When it reaches 0 in an online battle,
    /// they lose.
    /// </summary>
    public int CollapseCount { get; set; }

    public float CollapseTimer { get; set; }

    /// <summary>
    /// Whether the game's window isn't minimized, according to the player's latest report. It may be behind other
    /// windows.
    /// </summary>
    public bool Focus { get; set; } = true;

    /// <summary>Number of cards that the player can still place. Updated only when they send their squad.</summary>
    public int LastSummons { get; set; }

    /// <summary>Index of the player's next card, from which the card's id is made. Not sent with the state.</summary>
    public int NextUniqId { get; set; }

    public bool IsReadyForFight { get; set; }

    /// <summary>Whether the player's turn in this round has begun. Not sent with the state.</summary>
    public bool WasPicked { get; set; }

    public bool IsPicked { get; set; }

    /// <summary>Time left of the player's turn, in seconds. Meaningless while it isn't their turn.</summary>
    public float PickTimer { get; set; }

    public List<SquadUnitInfo> SquadInfo { get; set; } = [];

    /// <summary>Cards that the player hasn't placed.</summary>
    public List<ShopCard> ShopCards { get; set; } = [];

    /// <summary>
    /// The latest round for which the player was dealt cards; -1 before the first. Not sent with the state.
    /// </summary>
    public int DealtRound { get; private set; } = -1;

    /// <summary>
    /// Ids of all cards that the player was dealt in this battle, in any round. Not sent with the state.
    /// </summary>
    [JsonIgnore]
    public List<int> DealtCards { get; } = [];

    /// <summary>
    /// Number of cards that the player had left at the end of the previous preparation. Not sent with the state.
    /// </summary>
    public int CardsLeft { get; set; }

    /// <summary>
    /// Cards that the player had in the previous round, in the hand or on the field. Not sent with the state.
    /// </summary>
    [JsonIgnore]
    public IReadOnlyCollection<DealtCard> LastCards { get; private set; } = [];

    /// <summary>The participant; null until they are known. Not sent with the state.</summary>
    [JsonIgnore]
    public Player? Player { get; set; }

    public int StartPickedTime { get; set; }

    public int FinishPickedTime { get; set; }

    /// <summary>Starts a round for the player. The new hand replaces all cards that they haven't placed.</summary>
    public void Deal(int round, IEnumerable<ShopCard> hand)
    {
        LastCards = GetCards();
        DealtRound = round;
        ShopCards = [.. hand];
        DealtCards.AddRange(ShopCards.Select(static card => card.CardId));
    }

    /// <summary>
    /// Finds a unit that the player can't have, given the cards in their hand and on the field. Returns null if there
    /// is none.
    /// </summary>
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

    /// <summary>
    /// Whether the player could have had this squad in the previous round. With a bad connection, a squad may arrive
    /// one round late.
    /// </summary>
    public bool WasPossible(List<SquadUnitInfo> squad) => squad.TrueForAll(unit => unit.OwnerId == PlayerId && LastCards.Contains(DealtCard.Of(unit)));

    /// <summary>
    /// Copies what the master reports about the player. The squad, the hand and the number of remaining absences stay
    /// as they are, because this game already knows them from other messages.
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

    /// <summary>A card that the master has dealt, whether it is still in the hand or already on the field.</summary>
    public readonly record struct DealtCard(int UniqId, int CardId, int LevelIndex)
    {
        public static DealtCard Of(ShopCard card) => new(card.UniqId, card.CardId, card.LevelIndex);

        public static DealtCard Of(SquadUnitInfo unit) => new(unit.UniqId, unit.CardUnitId, unit.LevelIndex);
    }
}
