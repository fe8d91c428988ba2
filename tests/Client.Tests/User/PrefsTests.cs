/*
 * Checks that damaged preferences on the device don't stop the game and that they remember which
 * offers a player has seen. Load creates a new UserInfo on the same _settings each time, so a
 * second call acts like a restart: only what was stored carries over.
 */
using Kesh.Client.User;
using Kesh.Client.User.Shop;
using Kesh.Content;
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Client.Tests.User;

public sealed class PrefsTests : IDisposable
{
    private readonly CapturedLog _log = new();
    private readonly PersistentSettings _settings = new();

    public void Dispose() => _log.Dispose();

    /// <summary>
    /// In the last case, two reset types have only one time between them. They can't be paired, so
    /// the test expects no types at all.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("{\"ViewedCardIds\": 5}")]
    [InlineData("{\"ViewedCardIds\":null,\"FightConfiguratorData\":null,\"Lang\":\"xx\",\"OfferedDecks\":[null]}")]
    [InlineData("{\"OfferPopupsViewedFinishTimeId\":[7],\"QuestResetType\":[1,2],\"QuestResetTimeByType\":[3]}")]
    public void The_game_starts_whatever_its_stored_preferences_contain(string stored)
    {
        _settings.SetString(UserInfo.PREFS_KEY, stored);
        var prefs = Load().PrefsData;
        Assert.Equal(("en", true), (prefs.Lang, prefs.CardVideoExpanded));
        Assert.Empty(prefs.ViewedCardIds);
        Assert.Empty(prefs.OfferPopupsViewedFinishTimeId);
        Assert.Empty(prefs.QuestResetType);
        Assert.Empty(prefs.OfferedDecks);
        Assert.Empty(prefs.FightConfiguratorData.EnemySummonSequence);
    }

    [Fact]
    public void An_offer_that_is_repeated_counts_as_new_again()
    {
        var storage = new Storage();
        storage.AddFileBinary("offers", Core.Amf3.Amf.NewArray());
        var end = new DateTime(2027, 1, 1, 0, 0, 0, DateTimeKind.Utc);
        var user = Load();
        new OfferInfo(7, default, end, storage).UpdateViewedInfo(user);
        user = Load();
        Assert.True(new OfferInfo(7, default, end, storage).IsViewed(user));
        // A seen offer is recognised by its id together with its finish time. The same id that
        // ends a day later is therefore a new offer.
        Assert.False(new OfferInfo(7, default, end.AddDays(1), storage).IsViewed(user));
        Assert.False(new OfferInfo(8, default, end, storage).IsViewed(user));
    }

    private UserInfo Load()
    {
        var user = new UserInfo(new ServerTime(TimeProvider.System), _settings);
        user.Initialize();
        return user;
    }
}
