using Kesh.Client.Battle.Match.Bots;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Chance;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Players;

/// <summary>
/// Participants of the running battle by team and seat. Humans announce themselves; <see cref="Init"/> adds the same
/// bots on every client.
/// </summary>
public sealed class Teams(
    BattleManager battleManager, UserInfo userInfo, BattleContext battleContext, PlayerFactory playerFactory,
    Storage storage, BotDataFactory botDataFactory) : IDisposable
{
    private const int SeatsOfTeam = 2;
    private const int LastLeagueWidth = 1000;

    private readonly Player?[,] _seats = new Player?[2, SeatsOfTeam];
    private readonly List<int> _readyPlayerIds = [];
    private readonly List<Player> _pickedPlayers = new(2);
    private readonly CancellationTokenSource _gone = new();
    private int _pickedOrder;
    private int _nextPingId;

    /// <summary>The participant on this machine; null until <see cref="Init"/> is called.</summary>
    public Player Self { get; private set; } = null!;

    /// <summary>The participant on this machine; null until they have announced themselves.</summary>
    public Player? LocalPlayer => GetPlayer(userInfo.Id.Value);

    public IReadOnlyList<RoomPlayer> PhotonPlayers { get; private set; } = [];

    /// <summary>The local player's rating before the battle.</summary>
    public int SelfInitialRating { get; private set; }

    public Player? Teammate => GetTeammate(Self);

    public Player AddPlayer(PlayerReadyData data)
    {
        var player = playerFactory.Create(data);
        battleManager.Players.Add(player);
        Log.Info($"#logic# AddPlayer {player.PlayerId}, Players.Count: {battleManager.Players.Count}");
        return player;
    }

    /// <summary>Adds the bots and assigns the seats. Call it when all humans are known.</summary>
    public void Init()
    {
        _pickedOrder = 0;
        PhotonPlayers = [.. battleContext.Rooms.Players];
        Self = GetPlayer(userInfo.Id.Value) ?? throw new InvalidOperationException("The local player isn't in the battle");
        SelfInitialRating = Self.Rating;
        foreach (var seat in battleContext.RoomInfo.Players)
        {
            if (seat.BotId != 0)
            {
                var rating = CreateBotRating(seat);
                SetPlayerBattleReady(AddPlayer(botDataFactory.CreateByRoomPlayerInfo(seat, rating, rating)).PlayerId);
            }
        }

        foreach (var player in battleManager.Players)
        {
            player.PhotonPlayer = PhotonPlayers.FirstOrDefault(candidate => candidate.UserId == player.PhotonUserId);
            _seats[(int)player.Team, player.CoopOrder] = player;
            if (player.IsBot && battleContext.Rooms.IsMasterClient)
            {
                player.ActivateBot();
            }
        }

        RaiseReady().Forget("#logic# Telling that the teams are ready");
    }

    public void SetPlayerBattleReady(int playerId) => _readyPlayerIds.Add(playerId);

    public bool AllPlayersAreReadyForBattle(int needPlayersCount) =>
        battleManager.Players.Count == needPlayersCount
        && battleManager.Players.TrueForAll(player => _readyPlayerIds.Contains(player.PlayerId));

    public Player? GetPlayer(int playerId)
    {
        foreach (var player in battleManager.Players)
        {
            if (player.PlayerId == playerId)
            {
                return player;
            }
        }

        return null;
    }

    public Player? GetPlayer(Team team, int order) =>
        team is Team.Blue or Team.Red && order is >= 0 and < SeatsOfTeam ? _seats[(int)team, order] : null;

    public Player? GetTeammate(Player player) => GetPlayer(player.Team, player.CoopOrder == 0 ? 1 : 0);

    /// <summary>Returns the opposing team's seats, with null for each empty seat.</summary>
    public List<Player?> GetOpponents() => GetSeats(LogicUtils.Invert(Self.Team));

    public OpponentInfo GetOpponentInfo(Player player)
    {
        var opponents = GetSeats(LogicUtils.Invert(player.Team)).OfType<Player>().ToList();
        return new OpponentInfo(
            string.Concat(opponents.Select(opponent => (opponent.CoopOrder > 0 ? " + " : "") + opponent.Nick)),
            opponents.Sum(opponent => opponent.FightsCount),
            opponents.Sum(opponent => opponent.WinsCount));
    }

    /// <summary>
    /// Returns the players who have the first turn in the current or next preparation of a co-op battle, one of each
    /// team. The next call reuses the list.
    /// </summary>
    public IReadOnlyList<Player> GetPickedPlayers()
    {
        _pickedPlayers.Clear();
        for (var team = Team.Blue; team <= Team.Red; team++)
        {
            if (GetPlayer(team, _pickedOrder) is { } player)
            {
                _pickedPlayers.Add(player);
            }
        }

        return _pickedPlayers;
    }

    public void SwapPickedPlayers() => _pickedOrder = 1 - _pickedOrder;

    public bool IsSelf(int playerId) => playerId == userInfo.Id.Value;

    public bool IsTeammates(int playerId1, int playerId2) =>
        playerId1 != playerId2
        && GetPlayer(playerId1) is { } one
        && GetPlayer(playerId2) is { } other
        && one.Team == other.Team;

    public bool IsTeammate(int playerId) => IsTeammates(playerId, userInfo.Id.Value);

    public bool IsTeammateOrSelf(int playerId) => IsSelf(playerId) || IsTeammate(playerId);

    public int GetNextPingId(Player player) =>
        _nextPingId++ + (10000 * NetworkUtils.GetInterestGroup((int)player.Team, player.CoopOrder));

    /// <summary>
    /// Draws a rating for a bot. The clients may draw different ratings for the same bot, but always in the same
    /// league, so rules may depend only on the league.
    /// </summary>
    public int CreateBotRating(RoomPlayerInfo seat)
    {
        if (storage.Bots.ContainsKey(seat.BotId))
        {
            // The rating in a league's record is the league's upper limit. The last league has no real limit.
            var lowest = 0;
            foreach (var league in storage.SortedLeagues)
            {
                if (league.Bots.Exists(entry => entry.Bot?.Id == seat.BotId))
                {
                    return SharedRandom.Range(lowest, int.Min(league.Rating, lowest + LastLeagueWidth) + 1);
                }

                lowest = league.Rating + 1;
            }
        }

        return battleManager.Players.Find(player => player is { Team: Team.Blue, CoopOrder: 0 })?.Rating ?? 0;
    }

    /// <summary>Removes all participants between two battles of an adventure run.</summary>
    public void Reset()
    {
        _pickedOrder = 0;
        PhotonPlayers = [];
        Self = null!;
        SelfInitialRating = 0;
        _readyPlayerIds.Clear();
        ReleasePlayers();
    }

    public void Dispose()
    {
        _gone.Cancel();
        ReleasePlayers();
        _readyPlayerIds.Clear();
        Log.Info("Teams disposed");
    }

    private List<Player?> GetSeats(Team team) => [_seats[(int)team, 0], _seats[(int)team, 1]];

    private void ReleasePlayers()
    {
        foreach (var player in battleManager.Players)
        {
            player.Dispose();
        }

        battleManager.Players.Clear();
        Array.Clear(_seats);
    }

    private async Task RaiseReady()
    {
        await Waits.WaitOneFrame(_gone.Token);
        Streams.Raise(UiEvent.TeamsReady);
    }
}
