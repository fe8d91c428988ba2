using System.Globalization;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Economy;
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
        if (league == storage.SortedLeagues[0])
        {
            if (league.Rating < stored)
            {
                Store(league);
            }

            return false;
        }

        if (stored >= league.Rating)
        {
            return false;
        }

        // Store the league when its popup opens. The queue may be cleared before that, for example because the game
        // reloads.
        queue.Add(ScreenType.NewLeague, league, () =>
        {
            Store(league);
            return true;
        });
        return true;
    }

    private void Store(Leagues league) =>
        userInfo.SetValue(HIGHLIGHTED_LEAGUE_RATING, league.Rating.ToString(CultureInfo.InvariantCulture));
}
