using Kesh.Client.Meta.Features.Adventure;
using Kesh.Client.Tests.Battle.Match;
using Kesh.Client.User;

namespace Kesh.Client.Tests.Meta.Features;

public sealed class AdventureNewsTests
{
    /// <summary>
    /// The game must remember by itself that it has shown the news, because the server may answer late or never.
    /// </summary>
    [Fact]
    public void Each_account_is_told_once_that_the_adventure_is_open()
    {
        using var match = new MatchFixture();
        var user = match.User;
        var news = new PVEUnlockNotification(user);
        news.SetStorage(match.Storage);
        foreach (var card in match.Storage.Cards.Values.Take(match.Storage.AdventureSettings.MinDeckSize))
        {
            user.AvailCards.Add(new CardInfo(card));
        }

        Assert.True(news.CanShow());
        news.MarkShown();
        Assert.False(news.CanShow());

        user.Id.Value++;
        Assert.True(news.CanShow());
    }
}
