using System.Globalization;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Server.Accounts;
using Kesh.Server.Leaders;

namespace Kesh.Server;

/// <summary>
/// Tests what players keep if authors move the start of the running season from December 1 to December 20. The player
/// has played on December 5, and the server gets the changed content after that.
/// </summary>
public sealed class MovedSeasonTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-").FullName;

    private string DataFile => Path.Combine(_folder, "server.db");

    /// <summary>A rating that is higher than those of all rivals.</summary>
    private int High { get; } = 2 * LoadContent().GetTopRating();

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    /// <param name="visits">Days on which the player plays before the season's end.</param>
    /// <param name="end">First day on which they play after the season's end.</param>
    /// <param name="isOldData">
    /// Whether the player's data come from an earlier version, which didn't save the season's start.
    /// </param>
    [Theory]
    [InlineData("2026-12-22 2027-02-27", "2027-03-02")]
    [InlineData("2026-12-10 2026-12-22", "2027-03-02")]
    [InlineData("2026-12-22", "2027-12-22")]
    [InlineData("", "2027-03-02")]
    [InlineData("", "2027-12-22")]
    [InlineData("2026-12-22", "2027-03-02", true)]
    public void A_season_whose_start_is_moved_continues_until_the_next_one(string visits, string end, bool isOldData = false)
    {
        Play(LoadContent(), (rules, account) =>
        {
            rules.Refresh(account.State, At("2026-12-05"));
            (account.State["rating"], account.State["ratingMax"]) = (High, High);
            (account.State["skills"][Skill.BattlePassScores], account.State["skills"][Skill.BattlePassPremium]) = (300, 1);
        });
        if (isOldData)
        {
            using var database = new Database(DataFile);
            DataSteps.ChangePlayers(database, static (state, _) => state.Unset("season"));
            database.Run("PRAGMA user_version = 16");
        }

        var storage = LoadContent();
        storage.SeasonSettings.Schedule[3].DateTime = "20-12 12:00:00";
        Play(storage, (rules, account) =>
        {
            foreach (var day in visits.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            {
                Assert.Null(rules.Refresh(account.State, At(day)));
                Assert.Equal((High, 300, 1), Describe());

                // The game ends its pass by itself if this time is before the start of the season.
                Assert.True(account.State.GetDouble("battlePassLastSeasonTime")
                    >= (storage.SeasonSettings.GetCurrentSeasonStart(At(day).UtcDateTime) - DateTime.UnixEpoch).TotalSeconds);
            }

            Assert.Equal(High, rules.Refresh(account.State, At(end))!.GetInt("seasonLastRating"));
            Assert.Equal(storage.GetSeasonRating(), Describe().Rating);
            Assert.Equal((0, 0), (Describe().Points, Describe().Premium));
            Assert.Equal([1], GetPlaces(account));

            (int Rating, int Points, int Premium) Describe() => (
                account.State.GetInt("rating"), account.State["skills"].GetInt(Skill.BattlePassScores),
                account.State["skills"].GetInt(Skill.BattlePassPremium));
        });
    }

    /// <summary>
    /// When winter has begun, authors move the start of autumn for the next year. Autumn's final ranking has already
    /// been saved, because the better player has played in winter.
    /// </summary>
    [Theory]
    [InlineData("20-08 12:00:00")]
    [InlineData("15-09 12:00:00")]
    public void Players_keep_their_places_if_the_start_of_a_past_season_is_moved(string start)
    {
        var storage = LoadContent();
        foreach (var (device, rating) in new[] { ("better", High + 1000), ("worse", High) })
        {
            Play(storage, (rules, account) =>
            {
                rules.Refresh(account.State, At("2026-09-10"));
                (account.State["rating"], account.State["ratingMax"]) = (rating, rating);
            }, device);
        }

        Play(storage, static (rules, account) => Assert.NotNull(rules.Refresh(account.State, At("2026-12-05"))), "better");
        storage = LoadContent();
        storage.SeasonSettings.Schedule[2].DateTime = start;
        Play(storage, (rules, account) =>
        {
            Assert.Null(rules.Refresh(account.State, At("2026-12-10")));
            Assert.Equal([1], GetPlaces(account));
        }, "better");
        Play(storage, (rules, account) =>
        {
            Assert.NotNull(rules.Refresh(account.State, At("2026-12-10")));
            Assert.Equal([2], GetPlaces(account));
        }, "worse");
    }

    private static Storage LoadContent()
    {
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        storage.UseFourSeasons();
        return storage;
    }

    /// <summary>Returns the places in final rankings for which the player has got letters.</summary>
    private static IEnumerable<int> GetPlaces(Account account) =>
        account.State["mail"].Content.Values.Select(static letter => letter.GetInt("place")).Where(static place => place > 0);

    private static DateTimeOffset At(string day) => DateTimeOffset.Parse(day, CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal);

    private void Play(Storage storage, Action<PlayerRules, Account> play, string device = "device")
    {
        using var accounts = new AccountStore(DataFile);
        var rules = new PlayerRules(storage, new Leaderboard(accounts, storage, new Rivals(storage, new Dictionary<string, IReadOnlyList<string>>())));
        var account = accounts.FindOrCreate(device, uid => rules.Create(uid, At("2026-08-15")));
        play(rules, account);
        accounts.Save(account);
    }
}
