namespace Kesh.Content.Economy;

/// <summary>Calculates how a battle changes a rating.</summary>
public static class LeagueRating
{
    /// <summary>Returns the player's new rating. A bot counts as an opponent of equal strength.</summary>
    public static int CalcNewRating(
        Storage storage, int playerRating, FightResultType battleResult, int opponentRating, bool opponentIsBot)
    {
        if (battleResult == FightResultType.Nobody || storage.FindLeagueByRating(playerRating) is not { } league)
        {
            return playerRating;
        }

        var isWin = battleResult == FightResultType.Victory;
        var difference = (opponentIsBot ? playerRating : opponentRating) - playerRating;
        var expected = 1f / ((float)Math.Pow(10, difference / 2000.0) + 1f);
        var factor = isWin ? league.WinReward.Rating : league.DefeatReward.Rating;
        return playerRating + (int)MathF.Floor(((isWin ? 1f : 0f) - expected) * factor);
    }
}
