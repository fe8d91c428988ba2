using Kesh.Core.Amf3;

namespace Kesh.Server;

/// <summary>Tests two offers that run one after the other, for 100 seconds each. Each needs two videos.</summary>
public sealed class VideoOfferTests : IDisposable
{
    private readonly TestPlayer _player;

    public VideoOfferTests()
    {
        var storage = SmallContent.Create();
        var offers = Amf.NewArray();
        foreach (var id in (int[])[1, 2])
        {
            offers[$"{id}"] = new Amf
            {
                ["id"] = id, ["bonusId"] = 1, ["duration"] = 100, ["cooldown"] = 1000, ["price"] = new Amf { ["choice"] = "ad", ["value"] = 2 },
                ["type"] = new Amf { ["choice"] = "ad", ["bonusId"] = 1 }, ["visualType"] = new Amf { ["choice"] = "video" },
            };
        }

        storage.AddFileBinary("offers", offers);
        _player = new TestPlayer(storage);
    }

    public void Dispose() => _player.Dispose();

    [Fact]
    public void A_video_that_ends_after_its_offer_still_counts_for_that_offer()
    {
        Assert.True(Watch());
        _player.Clock.Now += TimeSpan.FromSeconds(130);
        Assert.True(Watch(offer: 2));
        Assert.True(Watch());
        Assert.Equal((2, 1), (Count(1), Count(2)));

        // The player has watched both videos for the first offer, so the next video counts for the second one.
        Assert.True(Watch());
        Assert.False(Watch());
        Assert.Equal((2, 2), (Count(1), Count(2)));
    }

    [Fact]
    public void A_video_that_ends_over_a_minute_after_its_offer_does_not_count()
    {
        Assert.True(Watch());
        _player.Clock.Now += TimeSpan.FromSeconds(161);
        Assert.False(Watch(offer: 1));
        Assert.Equal(1, Count(1));
    }

    [Fact]
    public void The_next_video_of_an_offer_only_counts_after_a_pause()
    {
        _player.Storage.Offers[1].TypeAsAd!.AdCooldown = 50;
        Assert.True(Watch(offer: 1));
        _player.Clock.Now += TimeSpan.FromSeconds(49);
        Assert.False(Watch(offer: 1));
        _player.Clock.Now += TimeSpan.FromSeconds(1);
        Assert.True(Watch(offer: 1));
    }

    private int Count(int offer) => _player.State["offers"][$"{offer}"].GetInt("adCnt");

    /// <summary>
    /// For some videos, the game sends empty parameters. A repeated report must not count twice even then.
    /// </summary>
    [Fact]
    public void The_same_video_counts_once_however_often_the_game_reports_it()
    {
        (string, Amf)[] video = [("source", "offer"), ("status", 3), ("params", new Amf())];
        _player.Ask("videoViewed", video);
        _player.AskAgain("videoViewed", video);
        Assert.Equal(1, Count(1));
    }

    private bool Watch(int offer = 0) => !_player.Ask(
        "videoViewed", ("source", "offer"), ("status", 3), ("params", offer == 0 ? Amf.NewArray() : new Amf { ["offerId"] = offer })).ContainsKey("err");
}
