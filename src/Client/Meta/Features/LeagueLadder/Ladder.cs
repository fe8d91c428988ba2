using Kesh.Content;
using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Features.LeagueLadder;

/// <summary>
/// The rows of the league ladder: all leagues and the rewards between them, starting with the highest.
/// </summary>
public static class Ladder
{
    /// <param name="best">The player's highest rating. The end of a season can lower it.</param>
    /// <param name="isCollected">Returns whether the player has taken the reward for a rating.</param>
    public static List<Data> Build(Storage storage, int best, Func<int, bool> isCollected)
    {
        var rows = new List<Data>();
        var leagues = storage.SortedLeagues;
        var seasonStart = leagues.FirstOrDefault(static league => league.IsSeasonLeague());
        var previous = 0;
        for (var i = 0; i < leagues.Count; i++)
        {
            var league = leagues[i];
            if (league == seasonStart)
            {
                rows.Add(new SeasonLeaguesSeparatorData());
            }

            // A league's row is at the highest rating of the league below. The lowest league has no row below it, so
            // its distance is measured to its first reward instead.
            var rating = i > 0 ? leagues[i - 1].Rating : 0;
            if (i == 0)
            {
                previous = league.RatingRewards is [var first, ..] ? -first.Rating : 0;
            }

            rows.Add(new LeagueData(rating, best, best >= rating, rating - previous, league, i + 1));
            foreach (var reward in league.RatingRewards)
            {
                var element = reward.Bonus is { Elements: [var only, ..] } ? only.Data : null;
                if (MakeRow(element, reward.Rating, best, isCollected(reward.Rating), reward.Rating - rating) is { } row)
                {
                    rows.Add(row);
                }

                // The distance of the next row is measured from this reward, even if the reward can't be shown.
                rating = reward.Rating;
            }

            previous = rating;
        }

        rows.Reverse();
        return rows;
    }

    /// <summary>
    /// Returns the index of the row at which the ladder opens: the lowest reward that the player can take. If there is
    /// none, it is the highest <see cref="Data.Collected"/> row, or the lowest row of all.
    /// </summary>
    public static int GetActualDataIndex(List<Data> rows)
    {
        var waiting = rows.FindLastIndex(static row => row.Collectable);
        var taken = rows.FindIndex(static row => row.Collected);
        return Math.Clamp(waiting >= 0 ? waiting : taken >= 0 ? taken : rows.Count - 1, 0, Math.Max(0, rows.Count - 1));
    }

    /// <summary>Whether the player's progress ends in this row.</summary>
    public static bool IsFarthest(List<Data> rows, int index)
    {
        var next = index - 1;
        if (next >= 0 && rows[next] is SeasonLeaguesSeparatorData)
        {
            next--;
        }

        return rows[index].IsReached && (next < 0 || !rows[next].IsReached);
    }

    private static Data? MakeRow(Bonus? reward, int rating, int best, bool collected, int diff) => reward?.Data switch
    {
        Bonus.BonusMoney money => new MoneyData(rating, best, collected, diff, money),
        Bonus.BonusCard card => new CardData(rating, best, collected, diff, card),
        Bonus.BonusLootbox chest => new LootboxData(rating, best, collected, diff, chest),
        Bonus.BonusEmoji => new EmojiData(rating, best, collected, diff, reward),
        Bonus.BonusAvatar => new AvatarData(rating, best, collected, diff, reward),
        Bonus.BonusAvatarFrame => new AvatarFrameData(rating, best, collected, diff, reward),
        _ => null,
    };
}
