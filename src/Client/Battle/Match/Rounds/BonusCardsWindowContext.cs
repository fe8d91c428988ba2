namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>Content of the window that shows how many cards a player gets for the next round.</summary>
/// <param name="RoundNum">Starts at 1.</param>
/// <param name="BaseValue">
/// Number of cards that a player gets for winning the previous round. In tutorial battles, it is the number of cards
/// that were dealt in the previous round.
/// </param>
/// <param name="ExtraValue">
/// Number of cards that the player gets in addition if they haven't won the previous round; 0 in tutorial battles.
/// </param>
/// <param name="OnAfterClose">Called when the window has closed.</param>
public sealed record BonusCardsWindowContext(int RoundNum, int BaseValue, int ExtraValue, Action OnAfterClose);
