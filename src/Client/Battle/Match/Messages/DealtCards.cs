namespace Kesh.Client.Battle.Match.Messages;

/// <summary>
/// What each player may have on the field: the cards that the master dealt him for this round, and the units that stand there
/// from before. The master alone deals, so nobody can name others.
/// </summary>
internal sealed class DealtCards
{
    private readonly Dictionary<int, Seat> _seats = [];

    public void Clear() => _seats.Clear();

    /// <summary>A round begins: what he didn't place in the last one is gone.</summary>
    public void Deal(int playerId, IEnumerable<ShopCard> hand)
    {
        var seat = GetSeat(playerId);
        seat.Before.Clear();
        seat.Before.UnionWith(seat.Allowed);
        seat.Allowed.Clear();
        seat.Allowed.UnionWith(seat.Squad);
        seat.Allowed.UnionWith(hand.Select(static card => new Entry(card.UniqId, card.CardId, card.LevelIndex)));
    }

    public void Place(int playerId, IEnumerable<SquadUnitInfo> squad)
    {
        var seat = GetSeat(playerId);
        seat.Squad.Clear();
        seat.Squad.AddRange(squad.Select(EntryOf));
    }

    /// <summary>What is wrong with a squad; null if nothing is.</summary>
    public string? FindFault(int playerId, List<SquadUnitInfo> squad)
    {
        var allowed = GetSeat(playerId).Allowed;
        var seen = new HashSet<int>();
        foreach (var unit in squad)
        {
            if (unit.OwnerId != playerId || !seen.Add(unit.UniqId) || !allowed.Contains(EntryOf(unit)))
            {
                return $"player {playerId} was dealt no such card: {unit}";
            }
        }

        return null;
    }

    /// <summary>Whether a squad was possible until this round began: a broken line brings it so late.</summary>
    public bool IsLate(int playerId, List<SquadUnitInfo> squad) =>
        squad.TrueForAll(unit => unit.OwnerId == playerId && GetSeat(playerId).Before.Contains(EntryOf(unit)));

    private static Entry EntryOf(SquadUnitInfo unit) => new(unit.UniqId, unit.CardUnitId, unit.LevelIndex);

    private Seat GetSeat(int playerId) => _seats.TryGetValue(playerId, out var seat) ? seat : _seats[playerId] = new Seat();

    private readonly record struct Entry(int UniqId, int CardId, int LevelIndex);

    private sealed class Seat
    {
        public HashSet<Entry> Allowed { get; } = [];

        /// <summary>In the last round.</summary>
        public HashSet<Entry> Before { get; } = [];

        public List<Entry> Squad { get; } = [];
    }
}
