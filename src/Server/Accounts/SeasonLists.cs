namespace Kesh.Server.Accounts;

/// <summary>
/// Final rankings of past seasons. A season is identified by its start in Unix seconds. In the table, a negative number
/// marks a ranking that has been set aside, which means that it is kept only until a new one replaces it.
/// </summary>
internal sealed class SeasonLists(Database database)
{
    /// <summary>Whether the season has a ranking that hasn't been set aside.</summary>
    public bool Has(long season) => database.Get<long>("SELECT count(*) FROM season_places WHERE season = ?1", season) > 0;

    /// <summary>Returns a season's ranking, the best player first.</summary>
    public List<SeasonPlace> Read(long season) => database.Read(
        "SELECT uid, rating, rating_max FROM season_places WHERE season = ?1 ORDER BY place",
        static row => new SeasonPlace(row.GetInt64(0), row.GetInt32(1), row.GetInt32(2)),
        season);

    /// <summary>
    /// Returns the player's place, from 1; 0 if the season's ranking is missing or doesn't contain them. Rankings that
    /// have been set aside count too.
    /// </summary>
    public int GetPlace(long season, long uid) =>
        (int)database.Get<long>("SELECT place FROM season_places WHERE season IN (?1, -?1) AND uid = ?2 ORDER BY season DESC", season, uid);

    /// <summary>Saves a season's ranking. It replaces the one that has been set aside.</summary>
    public void Add(long season, IEnumerable<SeasonPlace> places) => database.Together(() =>
    {
        database.Run("DELETE FROM season_places WHERE season = -?1", season);
        var place = 0L;
        foreach (var (uid, rating, ratingMax) in places)
        {
            database.Run("INSERT INTO season_places VALUES (?1, ?2, ?3, ?4, ?5)", season, ++place, uid, (long)rating, (long)ratingMax);
        }
    });

    /// <summary>Sets the rankings of this season and of all later ones aside, until new ones replace them.</summary>
    public void SetAsideFrom(long season) => database.Run("UPDATE OR REPLACE season_places SET season = -season WHERE season >= ?1", season);

    /// <summary>Returns the seasons that have a ranking which hasn't been set aside.</summary>
    public List<long> GetSeasons() =>
        database.Read("SELECT DISTINCT season FROM season_places WHERE season > 0", static row => row.GetInt64(0));

    /// <summary>Changes the start of a season whose ranking has been saved.</summary>
    public void Move(long season, long start) => database.Run("UPDATE season_places SET season = ?2 WHERE season = ?1", season, start);
}
