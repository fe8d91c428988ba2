using System.Globalization;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Text;

namespace Kesh.Client.App.StartPopups;

/// <summary>
/// Shows the player's league when it is higher than before. The server stores the league, so that another device
/// doesn't show it again.
/// </summary>
public sealed class NewLeagueQueueAdder(ScreenQueueController queue, UserInfo userInfo, Storage storage) : IScreenQueueAdder
{
    public const string HIGHLIGHTED_LEAGUE_RATING = "HighlightedLeagueRating";

    public bool TryEnqueue()
    {
        if (storage.FindLeagueByRating(userInfo.RatingMax.Value) is not { } league)
        {
            return false;
        }

        var stored = userInfo.KeyValue.TryGetValue(HIGHLIGHTED_LEAGUE_RATING, out var text) ? Math.Max(0, text.ToInt()) : 0;
        var isFirst = league == storage.SortedLeagues[0];
        if (isFirst ? league.Rating < stored : league.Rating > stored)
        {
            userInfo.SetValue(HIGHLIGHTED_LEAGUE_RATING, league.Rating.ToString(CultureInfo.InvariantCulture));
        }

        if (isFirst || stored >= league.Rating)
        {
            return false;
        }

        queue.Add(ScreenType.NewLeague, league);
        return true;
    }
}
