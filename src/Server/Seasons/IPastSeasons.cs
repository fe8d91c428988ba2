namespace Kesh.Server.Seasons;

/// <summary>How seasons ended for all players together.</summary>
public interface IPastSeasons
{
    /// <summary>Writes down what has ended since, before anybody's rating goes back.</summary>
    void Keep(DateTime now);

    /// <summary>The player's place on the list of the season that was running then, from 1; 0 for none.</summary>
    int GetPlace(long uid, DateTime then);
}
