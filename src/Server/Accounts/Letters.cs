namespace Kesh.Server.Accounts;

/// <summary>The mailings that the server sends by itself; the content must have them.</summary>
public static class Letters
{
    public const int Welcome = 1;

    /// <summary>With what a player has earned in an event and not taken before its end.</summary>
    public const int EventIsOver = 4;

    /// <summary>With what the player's place on the list of the best brings when a season ends.</summary>
    public const int SeasonPlace = 6;
}
