/*
 * Checks the conditions in restrictions, first alone and then through offers that depend on them.
 * `CreateRestriction` builds a restriction from plain condition data, and `IsOpen` asks a Player
 * about it directly, at a time that may lie days ahead. The offer tests attach restrictions to
 * offers in the content instead, move the player's clock and send requests such as checkQuests.
 * The content and the player's state have to be prepared before the request that evaluates them.
 */
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server;

/// <summary>
/// Tests conditions on players. Some can only be checked by the server: how long ago a player registered, and which
/// build of the game they have.
/// </summary>
public class AdmissionTests
{
    /// <summary>The limits in the conditions are days after the player's registration, or numbers of builds.</summary>
    [Theory]
    [InlineData("elapsed", 3, 0, false, 2, false)]
    [InlineData("elapsed", 3, 0, false, 3, true)]
    [InlineData("elapsed", 3, 0, true, 2, true)]
    [InlineData("elapsed", 3, 0, true, 3, false)]
    [InlineData("period", -1, 1, false, 9, true)]
    [InlineData("period", 1, 2, false, 9, false)]
    [InlineData("period", 1, 2, true, 9, true)]
    [InlineData("perriod", 1, 2, true, 9, false)]
    [InlineData("buildNum", 230, -1, false, 0, true)]
    [InlineData("buildNum", 231, -1, false, 0, false)]
    [InlineData("buildNum", 231, -1, true, 0, true)]
    public void Conditions_can_depend_on_the_registration_time_and_on_the_games_build(string choice, int from, int to, bool invert, int daysLater, bool isOpen)
    {
        // `from` and `to` count from the registration. `elapsed` needs at least `from` days, so
        // day 2 fails and day 3 passes. `period` asks when the player registered, not how much
        // time has passed, so its result is the same on day 9. An unknown mode such as "perriod"
        // stays unmet even if it is inverted.
        using var player = new TestPlayer(SmallContent.Create());
        player.LogIn(("version", "1.4.230"));
        var start = player.Clock.Now.ToUnixTimeSeconds();
        // A condition on builds uses the last number of the version, 230 in "1.4.230". A maximum
        // of -1 means that there is no upper limit.
        var condition = choice == "buildNum"
            ? new Amf { ["choice"] = choice, ["min"] = from, ["max"] = to }
            : new Amf
            {
                ["choice"] = "registerTime",
                ["mode"] = new Amf
                {
                    ["choice"] = choice, ["diff"] = from * 86400, ["startTs"] = (double)start + (from * 86400), ["endTs"] = (double)start + (to * 86400),
                },
            };
        Assert.Equal(isOpen, IsOpen(player, condition, invert, daysLater));
    }

    [Fact]
    public void A_game_that_sends_no_build_number_meets_no_condition_on_builds()
    {
        using var player = new TestPlayer(SmallContent.Create());
        var condition = new Amf { ["choice"] = "buildNum", ["min"] = 5, ["max"] = -1 };
        // Without a build number, inverting doesn't help: the condition and its opposite are both
        // unmet.
        Assert.False(IsOpen(player, condition, invert: false) || IsOpen(player, condition, invert: true));
        player.LogIn(("version", "7"));
        Assert.True(IsOpen(player, condition, invert: false));
        // This login replaces build 7, and "7b" isn't a number, so the player has no build number
        // again.
        player.LogIn(("version", "7b"));
        Assert.False(IsOpen(player, condition, invert: false) || IsOpen(player, condition, invert: true));
    }

    [Fact]
    public void New_players_get_the_welcome_offer_only_in_their_first_days()
    {
        using var player = new TestPlayer(LoadContent());
        var welcome = player.Storage.AddOffer("cooldown");
        // The condition is inverted, so the offer is open until three days have passed.
        welcome.Conditions.Data = [CreateRestriction(player.Storage, CreateElapsed(TimeSpan.FromDays(3)), invert: true)];
        player.State["money"]["1"] = 100_000;
        // Removes the offers that the player already has, so that checkQuests has to add the
        // welcome offer itself.
        player.State.Unset("offers");
        player.Ask("checkQuests");
        Assert.Contains($"{welcome.Id}", player.State["offers"].Content.Keys);
        Assert.Equal("", player.Ask("purchaseOffer", ("offerId", welcome.Id)).GetString("err"));

        // The offer is only for new players. After four more days, this player can't get it any more.
        player.State["offers"].Unset($"{welcome.Id}");
        player.Clock.Now += TimeSpan.FromDays(4);
        player.Ask("checkQuests");
        Assert.DoesNotContain($"{welcome.Id}", player.State["offers"].Content.Keys);
    }

    /// <summary>
    /// There are three offers. Each begins at its own rating, or half a day after the registration. The last one is
    /// only for the second league.
    /// </summary>
    [Theory]
    [InlineData(120, 0, 0)]
    [InlineData(150, 0, 1)]
    [InlineData(180, 0, 2)]
    [InlineData(235, 0, 2)]
    [InlineData(260, 0, 3)]
    [InlineData(0, 11, 0)]
    [InlineData(0, 12, 2)]
    public void A_new_players_offers_begin_after_some_victories_or_half_a_day(int rating, int hours, int offers)
    {
        var content = LoadContent();
        // Puts the end of the first league where a rating of 0 is inside it and 260 is in the
        // second league.
        content.SortedLeagues[0].Rating = 199;
        // Without other offers, the count at the end covers just the three below.
        content.Offers.Clear();
        List<Offers> three = [content.AddOffer("cooldown"), content.AddOffer("cooldown"), content.AddOffer("cooldown")];
        foreach (var (offer, min) in three.Zip([150, 180, 260]))
        {
            var reached = new Amf { ["choice"] = "skill", ["skill"] = Skill.LeagueRatingMax, ["min"] = min, ["max"] = 99999 };
            offer.Conditions.Data = [CreateRestriction(content, [reached, CreateElapsed(TimeSpan.FromHours(12))])];
        }

        // A player has to meet this restriction as well as the one above. After 12 hours with a
        // rating of 0, the first restriction of all three offers is met, but this one holds back
        // the third offer, so the player gets two.
        three[2].Conditions.Data.Add(CreateRestriction(content, [new Amf { ["choice"] = "league", ["min"] = 2, ["max"] = -1 }]));
        using var player = new TestPlayer(content);
        player.State["rating"] = player.State["ratingMax"] = rating;
        player.Clock.Now += TimeSpan.FromHours(hours);
        player.Ask("checkQuests");
        Assert.Equal(offers, player.State["offers"].AssocSize());
    }

    [Fact]
    public void A_running_offer_stays_available_if_an_update_adds_conditions_that_the_player_does_not_meet()
    {
        using var player = new TestPlayer(LoadContent());
        var offer = player.Storage.AddOffer("cooldown");
        // The player has only just registered and doesn't meet this condition.
        offer.Conditions.Data = [CreateRestriction(player.Storage, CreateElapsed(TimeSpan.FromDays(3)))];
        player.State["money"]["1"] = 100_000;
        // `duration` holds the time at which the offer ends, not its length. Here it ends in an
        // hour.
        player.State["offers"][$"{offer.Id}"] = new Amf { ["duration"] = (double)player.Clock.Now.AddHours(1).ToUnixTimeSeconds() };
        player.LogIn();
        Assert.Equal("", player.Ask("purchaseOffer", ("offerId", offer.Id)).GetString("err"));
    }

    /// <summary>The state contains the ratings separately from the other counters.</summary>
    [Theory]
    [InlineData("LEAGUE_RATING", "rating")]
    [InlineData("LEAGUE_RATING_MAX", "ratingMax")]
    public void Conditions_on_a_league_rating_use_the_players_rating(string skill, string key)
    {
        using var player = new TestPlayer(SmallContent.Create());
        var condition = new Amf { ["choice"] = "skill", ["skill"] = skill, ["min"] = 600, ["max"] = 9999 };
        // The minimum is inclusive, so 599 is just too low and 600 is enough.
        player.State[key] = 599;
        Assert.False(IsOpen(player, condition, invert: false));
        player.State[key] = 600;
        Assert.True(IsOpen(player, condition, invert: false));
    }

    private static Storage LoadContent() => ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));

    /// <summary>
    /// The limit is given in whole seconds, such as 259200 for three days.
    /// </summary>
    private static Amf CreateElapsed(TimeSpan time) =>
        new() { ["choice"] = "registerTime", ["mode"] = new Amf { ["choice"] = "elapsed", ["diff"] = (int)time.TotalSeconds } };

    private static RestrictionType CreateRestriction(Storage content, Amf condition, bool invert = false) =>
        CreateRestriction(content, [condition], invert);

    /// <summary>Creates a restriction that players meet if one of the conditions is true for them.</summary>
    private static RestrictionType CreateRestriction(Storage content, Amf[] conditions, bool invert = false) => new(content, new Amf
    {
        ["conditions"] = Amf.Parse(Array.ConvertAll(conditions, condition => new Amf { ["condition"] = condition, ["invert"] = invert ? 1 : 0 })),
        ["checkType"] = "or",
    });

    /// <summary>
    /// The later time is passed as an argument, so the player's clock stays as it is. The new
    /// Player gets the state of the test player, including what a test has changed in it.
    /// </summary>
    private static bool IsOpen(TestPlayer player, Amf condition, bool invert, int daysLater = 0) => new Player(player.State, player.Storage).Satisfies(
        [CreateRestriction(player.Storage, condition, invert)], player.Clock.Now.AddDays(daysLater));
}
