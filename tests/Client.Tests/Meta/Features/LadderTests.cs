using Kesh.Client.Meta.Features.LeagueLadder;
using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Client.Tests.Meta.Features;

public sealed class LadderTests
{
    private readonly Storage _storage = new();

    /// <summary>
    /// Creates three leagues. The ladder has no row for the reward at rating 150, but the row for 250 still shows its
    /// distance from 150.
    /// </summary>
    public LadderTests()
    {
        _storage.AddFileBinary("bonuses", Records(
            new Amf { ["id"] = 1, ["elements"] = Elements(new Amf { ["choice"] = "money", ["money"] = 50 }) },
            new Amf { ["id"] = 2, ["elements"] = Elements(new Amf { ["choice"] = "item", ["count"] = 1 }) }));
        _storage.AddFileBinary("leagueSettings", new Amf { ["seasonsStartLeague"] = 3 });
        _storage.AddFileBinary("leagues", Records(League(1, 100, (40, 1), (80, 1)), League(2, 300, (150, 2), (250, 1)), League(3, 500, (400, 1))));
        _storage.PrepareSpecialContent();
    }

    [Fact]
    public void Each_row_has_its_rating_and_the_distance_to_the_row_below()
    {
        var rows = Ladder.Build(_storage, best: 170, static rating => rating == 40);
        var shown = rows.FindAll(static row => row is not SeasonLeaguesSeparatorData);
        Assert.Equal([400, 300, 250, 100, 80, 40, 0], shown.Select(static row => row.Rating));
        Assert.Equal([100, 50, 100, 20, 40, 40, 40], shown.Select(static row => row.RatingDiff));
        Assert.Equal(2, rows.FindIndex(static row => row is SeasonLeaguesSeparatorData));
        Assert.Equal([80], rows.Where(static row => row.Collectable).Select(static row => row.Rating));

        // A player reaches a row with exactly its rating.
        Assert.Equal(
            [400, 300], Ladder.Build(_storage, best: 250, static _ => false)
                .Where(static row => row is { Locked: true, Rating: < int.MaxValue }).Select(static row => row.Rating));

        // Exactly one row must show how far the player has got.
        Assert.Equal([100], rows.Where((_, index) => Ladder.IsFarthest(rows, index)).Select(static row => row.Rating));
    }

    [Theory]
    [InlineData(170, 0, 80)] // the lowest reward that is waiting
    [InlineData(170, 100, 100)] // all rewards are taken: the highest row that the player has reached
    [InlineData(0, 0, 0)] // a new player starts at the bottom
    public void The_ladder_opens_at_the_lowest_waiting_reward_or_the_highest_that_was_taken(int best, int takenUpTo, int expected)
    {
        var rows = Ladder.Build(_storage, best, rating => rating <= takenUpTo || (best > 0 && rating == 40));
        Assert.Equal(expected, rows[Ladder.GetActualDataIndex(rows)].Rating);
    }

    private static Amf League(int id, int rating, params (int Rating, int Bonus)[] rewards) => new()
    {
        ["id"] = id, ["rating"] = rating, ["ratingRewards"] = Amf.Parse(rewards.Select(reward => new Amf
        {
            ["rating"] = reward.Rating, ["bonus"] = reward.Bonus,
        }).ToArray()),
    };

    private static Amf Elements(Amf data) => Amf.Parse(new[] { new Amf { ["data"] = data } });

    private static Amf Records(params Amf[] records)
    {
        var list = Amf.NewArray();
        foreach (var record in records)
        {
            list[$"r{record.GetInt("id")}"] = record;
        }

        return list;
    }
}
