using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Quests;

namespace Kesh.Server.Seasons;

/// <summary>A season ends for each player when he is here for the first time after it. Each thing that ends with it is a class.</summary>
internal static class SeasonRules
{
    /// <summary>How the last season ended, with its rewards; nothing while it goes on.</summary>
    /// <param name="state">The player's.</param>
    /// <param name="storage">Knows the seasons.</param>
    /// <param name="now">The time.</param>
    /// <param name="past">How past seasons ended for all players.</param>
    public static Amf? Refresh(Amf state, Storage storage, DateTimeOffset now, IPastSeasons? past = null)
    {
        past?.Keep(now.UtcDateTime);

        // The game does the same by itself whenever this time lies before the season's start.
        var start = (storage.SeasonSettings.GetCurrentSeasonStart(now.UtcDateTime) - DateTime.UnixEpoch).TotalSeconds;
        if (state.GetDouble("battlePassLastSeasonTime") >= start)
        {
            return null;
        }

        var player = new Player(state, storage);
        new QuestBook(player, storage).SendRewards(now);
        BestPlaces.SendReward(player, storage, now, past);
        SeasonPass.End(player, storage);
        state["seasonLastStart"] = state["battlePassLastSeasonTime"];
        state["battlePassLastSeasonTime"] = start;
        FutureMoments.Forget(state, "battlePassLastSeasonTime");
        if (storage.SeasonSettings.NewsId is { } news)
        {
            new Mailbox(player, storage).Send(news, now);
        }

        return SeasonLadder.End(player, storage, now);
    }
}
