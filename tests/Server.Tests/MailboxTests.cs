/*
 * Checks how reward letters and news letters are sent, kept, lost and opened. The constructor
 * lengthens the life of season letters and then builds a player on the same storage object, so
 * content that a test changes later reaches the server too. Most tests put letters straight into
 * the player's state through a Mailbox, then move the player's clock by hand and make requests,
 * and look at the state or the replies afterwards. xUnit creates a new instance for each test, so
 * changed content and clocks don't carry over.
 */
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server;

/// <summary>Tests the letters that the server sends to players.</summary>
public sealed class MailboxTests : IDisposable
{
    /// <summary>
    /// Written as text, these currency numbers are the keys of the player's money: Held(Gold) reads
    /// the entry "2".
    /// </summary>
    private const int Gold = 2;
    private const int Keys = 4;

    private readonly Content.Storage _storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
    private readonly TestPlayer _player;

    public MailboxTests()
    {
        // Letters with rewards stay longer.
        _storage.Mailings[(int)Letters.SeasonPlace].Ttl = TimeSpan.FromDays(30);
        _player = new(_storage);
    }

    public void Dispose() => _player.Dispose();

    [Fact]
    public void Letters_sent_in_the_same_second_each_give_their_own_reward()
    {
        var template = _storage.Mailings.Values.First(mailing => mailing is { Type: Mailing.TypeE.template, BonusLog.Count: 0 });
        var mailbox = new Mailbox(new Player(_player.State, _storage), _storage);
        // Copies the keys before sending, because the player may already have letters and only the
        // three new ones may be counted.
        var before = _player.State["mail"].Content.Keys.ToList();
        mailbox.Send(template, _player.Clock.Now, rewards => rewards.Give(Money(Gold, 70)), place: 3);
        mailbox.Send(template, _player.Clock.Now, rewards => rewards.Give(Money(Gold, 5)));

        // The player has already earned all keys that are possible in a day. The letter must give its keys anyway.
        _player.State["moneyEarned"][$"{Keys}"] = new Amf { ["value"] = 1000, ["time"] = (double)_player.Clock.Now.ToUnixTimeSeconds() };
        mailbox.Send(template, _player.Clock.Now, rewards => rewards.Give(Money(Keys, 30)));

        var letters = _player.State["mail"].Content.Where(entry => !before.Contains(entry.Key)).ToList();
        // The second and third letters are sent without a place, which reads as 0. Three entries
        // also prove that letters of the same moment don't overwrite each other.
        Assert.Equal([3, 0, 0], letters.Select(letter => letter.Value.GetInt("place")));
        // Read after sending but before opening, so the gain of 70 + 5 = 75 gold and 30 keys can
        // only come from opening the letters.
        var (gold, keys) = (Held(Gold), Held(Keys));
        foreach (var (key, _) in letters)
        {
            Assert.False(_player.Ask("getRewardLetter", ("key", key)).ContainsKey("err"));
        }

        Assert.Equal((gold + 75, keys + 30), (Held(Gold), Held(Keys)));
    }

    [Fact]
    public void A_news_letter_comes_and_stays_for_its_time_and_is_not_sent_again()
    {
        var news = _storage.AddNews(_player.Clock.Now.AddSeconds(1));

        // Letters with rewards stay longer.
        news.BonusLog.Clear();
        _player.Ask("fp");
        Assert.Equal("NO_LETTER", _player.Ask("readLetter", ("key", $"{news.Id}")).GetString("err"));
        // Reaches the start of the news exactly, so the letter must come at that moment and not
        // later.
        _player.Clock.Now += TimeSpan.FromSeconds(1);
        _player.Ask("fp");
        Assert.False(IsThere());
        // The news itself is still running. The letter is therefore gone because its own time is
        // over, and the server could still send it again by mistake.
        Assert.True(_player.Clock.Now.UtcDateTime < news.DateEnd);

        bool IsThere()
        {
            Assert.False(_player.Ask("readLetter", ("key", $"{news.Id}")).ContainsKey("err"));
            _player.Clock.Now += news.Ttl;
            _player.Ask("fp");
            // The request before this one can remove the letter. This one would bring it back if
            // the server forgot that the player has had it.
            _player.Ask("fp");
            return !_player.Ask("readLetter", ("key", $"{news.Id}")).ContainsKey("err");
        }
    }

    /// <summary>Letters whose time is really over are still deleted.</summary>
    [Fact]
    public void A_clock_that_is_ahead_for_a_while_deletes_no_letter_with_a_reward()
    {
        _player.Ask("fp");
        var before = _player.State["mail"].Content.Keys.ToList();
        new Mailbox(new Player(_player.State, _storage), _storage).Send(Letters.SeasonPlace, _player.Clock.Now, rewards => rewards.Give(Money(Gold, 70)));
        var key = _player.State["mail"].Content.Keys.Except(before).Single();
        _player.Clock.Now += TimeSpan.FromDays(400);
        _player.Ask("fp");
        _player.Clock.Now -= TimeSpan.FromDays(400);
        _player.Ask("fp");
        Assert.True(_player.State["mail"].ContainsKey(key));

        // 40 days are more than the letter's 30 days and the extra week for a missed reward
        // together (30 + 7 = 37).
        _player.Clock.Now += TimeSpan.FromDays(40);
        _player.Ask("fp");
        _player.Clock.Now += TimeSpan.FromDays(1);
        _player.Ask("fp");
        Assert.False(_player.State["mail"].ContainsKey(key));
    }

    /// <summary>A player who plays on the day before the letter expires could have taken its reward in time.</summary>
    [Theory]
    [InlineData(60, true)]
    [InlineData(1, false)]
    public void A_reward_that_expired_while_the_player_was_away_can_be_taken_for_another_week(int daysAway, bool isThere)
    {
        var before = _player.State["mail"].Content.Keys.ToList();
        new Mailbox(new Player(_player.State, _storage), _storage).Send(Letters.SeasonPlace, _player.Clock.Now, rewards => rewards.Give(Money(Gold, 70)));
        var key = _player.State["mail"].Content.Keys.Except(before).Single();
        var end = DateTimeOffset.FromUnixTimeSeconds(_player.State["mail"][key].GetLong("date_end"));
        // Sets the time of the last visit before the letter expires. With 1 day away, it is 23
        // hours before the end; with 60, it is 59 days and 23 hours before.
        _player.Clock.Now = end.AddHours(1).AddDays(-daysAway);
        _player.Ask("fp");
        _player.Clock.Now = end.AddHours(1);
        _player.Ask("fp");
        Assert.Equal(isThere, IsShown());
        // Now it is 6 days and 1 hour after the first end, which is within the extra week. The
        // next step leads to 9 days and 1 hour, which is beyond it.
        _player.Clock.Now += TimeSpan.FromDays(6);
        _player.Ask("fp");
        Assert.Equal(isThere, IsShown());

        // There is no second extension, even if the player is away again.
        _player.Clock.Now += TimeSpan.FromDays(3);
        _player.Ask("fp");
        Assert.False(IsShown());

        // An expired letter may still lie in the state, so its key alone proves nothing. Its end,
        // which an extension moves, must also be in the future.
        bool IsShown() => _player.State["mail"].ContainsKey(key) && _player.State["mail"][key].GetDouble("date_end") > _player.Clock.Now.ToUnixTimeSeconds();
    }

    private Bonus Money(int currency, int amount) =>
        new(_storage, new Amf { ["choice"] = "money", ["money"] = amount, ["moneyType"] = _storage.GetMoneyType(currency)!.Id });

    private int Held(int currency) => _player.State["money"].GetInt($"{currency}");
}
