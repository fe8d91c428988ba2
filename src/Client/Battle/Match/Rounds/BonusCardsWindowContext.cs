namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>Number of cards that a player gets for the next round.</summary>
/// <param name="RoundNum">Starts at 1.</param>
/// <param name="BaseValue">
/// Number of cards that a victory in the previous round gives. In tutorial battles, it is the number that was dealt in
/// that round.
/// </param>
/// <param name="ExtraValue">
/// Number of additional cards because the player hasn't won that round; 0 in tutorial battles.
/// </param>
/// <param name="OnAfterClose">Called when the window has closed.</param>
public sealed record BonusCardsWindowContext(int RoundNum, int BaseValue, int ExtraValue, Action OnAfterClose);
