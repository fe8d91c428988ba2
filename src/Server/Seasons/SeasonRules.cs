using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Quests;
using Kesh.Server.Shop;

namespace Kesh.Server.Seasons;

/// <summary>
/// Ends a season for a player when they play for the first time after it. The battle pass, the ratings and the rewards
/// for the best places have classes of their own.
/// </summary>
internal static class SeasonRules
{
    /// <summary>
    /// Ends the player's season if it is over. Returns its result and rewards; null if there is nothing to report.
    /// </summary>
    /// <param name="past">Final rankings of past seasons.</param>
    public static Amf? Refresh(Amf state, Storage storage, DateTimeOffset now, IPastSeasons? past = null)
    {
        past?.Keep(now.UtcDateTime);

        // If authors have only moved the start of the player's season, the season continues.
        var time = PlayedSeason.GetTime(state, storage);
        if (time > state.GetDouble(PlayedSeason.Time) && time <= now.ToUnixTimeSeconds())
        {
            state[PlayedSeason.Time] = time;
        }

        // Use the same condition as the game. It resets its battle pass if "battlePassLastSeasonTime" is before the
        // start of the current season.
        var start = (storage.SeasonSettings.GetCurrentSeasonStart(now.UtcDateTime) - DateTime.UnixEpoch).TotalSeconds;
        if (state.GetDouble(PlayedSeason.Time) >= start)
        {
            PlayedSeason.SaveDetails(state, storage);
            return null;
        }

        var player = new Player(state, storage);
        new QuestBook(player, storage).SendRewards(now);
        BestPlaces.SendReward(player, storage, now, past);
        SeasonPass.End(player, storage);
        state["seasonLastStart"] = state[PlayedSeason.Time];
        state[PlayedSeason.Time] = start;
        PlayedSeason.SaveDetails(state, storage);
        FutureMoments.Forget(state, PlayedSeason.Time);
        if (storage.SeasonSettings.NewsId is { } news)
        {
            new Mailbox(player, storage).Send(news, now);
        }

        var offers = new OfferBook(player, storage);
        var suitable = offers.FindSuitable(now);
        var result = SeasonLadder.End(player, storage, now);
        offers.EndUnsuitable(suitable, now);
        return result;
    }
}
