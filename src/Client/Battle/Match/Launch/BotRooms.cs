using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Chance;

namespace Kesh.Client.Battle.Match.Launch;

/// <summary>Chooses the bots for a co-op battle without other players.</summary>
public sealed class BotRooms(Storage storage, UserInfo userInfo)
{
    private const string NoNick = "unknown";

    /// <param name="forceBotId">
    /// Id of the bot for all seats but the player's; 0 to choose bots that suit the player.
    /// </param>
    public List<RoomPlayerInfo> GetCoopRoomBotsData(int forceBotId)
    {
        var main = storage.Bots[forceBotId >= 1 ? forceBotId : userInfo.BotId.Value];
        var partner = forceBotId == 0 ? FindPartner() ?? main : main;
        var nicks = storage.BotSettings.Nicks.ToList();
        var (first, second, third) = (DrawNick(NoNick), DrawNick(null), DrawNick(null));
        return [Seat(1, 0, 1, partner, second ?? first!), Seat(2, 1, 0, main, first!), Seat(3, 1, 1, partner, third ?? first!)];

        string? DrawNick(string? otherwise)
        {
            if (nicks.Count == 0)
            {
                return otherwise;
            }

            var nick = SharedRandom.GetRandom(nicks);
            nicks.Remove(nick);
            return nick;
        }
    }

    private static RoomPlayerInfo Seat(int userId, int teamId, int order, Bot bot, string nick) => new()
    {
        UserId = userId, TeamId = teamId, Order = order, BotId = bot.Id, CastleLevel = bot.CastleLevel, BotNick = nick,
    };

    /// <summary>
    /// Draws the player's league or a nearby one, and returns its bot with the strength that the server has set for the
    /// player's bots; null if there is no such bot or no nearby league.
    /// </summary>
    private Bot? FindPartner()
    {
        var leagues = storage.SortedLeagues;
        if (storage.FindLeagueByRating(userInfo.RatingMax.Value) is not { } league)
        {
            return null;
        }

        var index = leagues.ToList().IndexOf(league);
        var lowest = int.Clamp(index - league.SearchExtendLimits.Down, 0, leagues.Count - 1);
        var highest = int.Clamp(index + league.SearchExtendLimits.Up, 0, leagues.Count - 1);
        return highest > lowest
            ? leagues[SharedRandom.Range(lowest, highest + 1)].Bots.Find(entry => entry.BotLevel?.Id == userInfo.BotLevel.Value)?.Bot
            : null;
    }
}
