namespace Kesh.Server.Seasons;

/// <summary>Final rankings of past seasons.</summary>
public interface IPastSeasons
{
    /// <summary>
    /// Saves the final ranking of the previous season if that hasn't been done yet. <see cref="GetPlace"/> only knows
    /// saved rankings.
    /// </summary>
    void Keep(DateTime now);

    /// <summary>
    /// Returns the player's place in the final ranking of the season that was running at that time, from 1; 0 if they
    /// aren't in the ranking.
    /// </summary>
    int GetPlace(long uid, DateTime then);
}
