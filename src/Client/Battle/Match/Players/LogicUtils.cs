/*
 * Decides who won from two compared values and translates the outcome into a winner, or into a
 * result as one team sees it. Equal values give Nobody, which stays a draw in each later
 * conversion.
 */
using Kesh.Content;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Players;

/// <summary>Converts between teams, winners and results.</summary>
public static class LogicUtils
{
    public static WinnerType GetWinnerType(int blueTeamValue, int redTeamValue) =>
        blueTeamValue == redTeamValue ? WinnerType.Nobody
        : blueTeamValue > redTeamValue ? WinnerType.Blue
        : WinnerType.Red;

    /// <summary>
    /// The teams may come in either order: Red with 3 against Blue with 5 gives Blue.
    /// </summary>
    public static WinnerType GetWinnerType(Team playerTeam, int playerValue, Team opponentTeam, int opponentValue) =>
        playerValue == opponentValue ? WinnerType.Nobody
        : ToWinnerType(playerValue > opponentValue ? playerTeam : opponentTeam);

    /// <summary>
    /// Mobs count as Nobody, so a win of the mob team looks the same as a draw.
    /// </summary>
    public static WinnerType ToWinnerType(Team team) => team switch
    {
        Team.Blue => WinnerType.Blue,
        Team.Red => WinnerType.Red,
        Team.Mob => WinnerType.Nobody,
        _ => throw new ArgumentOutOfRangeException(nameof(team), team, null),
    };

    /// <summary>Returns how much is left of a castle, in whole percent. Rounds are decided by this value.</summary>
    public static int GetPercent(int hp, int fullHp) => (int)MathF.Floor((float)hp / fullHp * 100f);

    public static Team Invert(Team team) => team switch
    {
        Team.Blue => Team.Red,
        Team.Red => Team.Blue,
        _ => throw new ArgumentOutOfRangeException(nameof(team), team, null),
    };

    /// <summary>
    /// Without the first test, a draw would count as a win for a player whose team is Mob, since
    /// that team also converts to Nobody.
    /// </summary>
    public static bool IsWinner(WinnerType winner, Player player) =>
        winner != WinnerType.Nobody && winner == ToWinnerType(player.Team);

    public static FightResultType ToBattleResultType(WinnerType winner, Team team) =>
        winner == WinnerType.Nobody ? FightResultType.Nobody
        : winner == ToWinnerType(team) ? FightResultType.Victory
        : FightResultType.Defeat;
}
