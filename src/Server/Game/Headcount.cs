using Kesh.Runtime;

namespace Kesh.Server.Game;

/// <summary>Logs how many players are online and how many battles are on, if that has changed.</summary>
internal sealed class Headcount(GameServer game)
{
    private (int Players, int Battles) _last;

    /// <param name="rooms">Names of the rooms in which players are, by the players' ids.</param>
    public void Take(IReadOnlyDictionary<long, string> rooms)
    {
        var players = game.FindOnline();

        // The players of a room have one battle together. All other battles run only in the player's own game.
        var battles = players.Where(static player => player.IsFighting)
            .Select(player => rooms.GetValueOrDefault(player.Uid) ?? $"{player.Uid}").Distinct().Count();
        if (_last != (players.Count, battles))
        {
            _last = (players.Count, battles);
            Log.Info($"#server# Players online: {players.Count}, battles: {battles}");
        }
    }
}
