namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>The cards that a player gets for the coming round.</summary>
/// <param name="RoundNum">From 1.</param>
/// <param name="BaseValue">For any result.</param>
/// <param name="ExtraValue">What the last result gave beyond that.</param>
/// <param name="OnAfterClose">Called when the window has closed.</param>
public sealed record BonusCardsWindowContext(int RoundNum, int BaseValue, int ExtraValue, Action OnAfterClose);
