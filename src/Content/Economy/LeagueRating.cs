namespace Kesh.Content.Economy;

/// <summary>How a fight changes a rating. The server books it and the game foretells it.</summary>
public static class LeagueRating
{
    /// <summary>Against a bot it is as if both were equally strong.</summary>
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
