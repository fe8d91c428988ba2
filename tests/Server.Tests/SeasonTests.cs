using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server;

public sealed class SeasonTests : IDisposable
{
    private readonly TestPlayer _player = new(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));

    public void Dispose() => _player.Dispose();

    [Fact]
    public void The_best_start_anew_with_a_chest()
    {
        _player.State["rating"] = 4800;
        _player.State["ratingMax"] = 5000;
        _player.Clock.Now += TimeSpan.FromDays(100);
        var end = _player.Ask("fp")["ev"][0];
        Assert.Equal(("seasonEnd", 5000), (end.GetString("ec"), end["data"].GetInt("seasonLastRatingMax")));
        Assert.NotEqual(0, end["data"]["bonusLog"].AssocSize());
        Assert.InRange(_player.State.GetInt("ratingMax"), 1, 4000);
        Assert.Equal(5000, _player.State.GetInt("seasonBestRating"));
        Assert.Equal(0, _player.Ask("fp")["ev"].IndexedSize());
    }

    [Fact]
    public void Below_those_leagues_nobody_loses_anything()
    {
        _player.State["rating"] = _player.State["ratingMax"] = 50;
        _player.Clock.Now += TimeSpan.FromDays(100);
        Assert.Equal(0, _player.Ask("fp")["ev"].IndexedSize());
        Assert.Equal(50, _player.State.GetInt("rating"));
    }
}
