namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>Number of cards that a player gets for the next round.</summary>
/// <param name="RoundNum">Starts at 1.</param>
/// <param name="BaseValue">Number of cards that the player gets for any result.</param>
/// <param name="ExtraValue">Number of additional cards for the last result.</param>
/// <param name="OnAfterClose">Called when the window has closed.</param>
public sealed record BonusCardsWindowContext(int RoundNum, int BaseValue, int ExtraValue, Action OnAfterClose);
