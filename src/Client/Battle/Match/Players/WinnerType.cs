/*
 * Names the team that has won, or Nobody if neither has.
 */
namespace Kesh.Client.Battle.Match.Players;

public enum WinnerType { Nobody = 0, Blue = 1, Red = 2 }
