namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>Number of cards that a player gets for the next round.</summary>
/// <param name="RoundNum">Starts at 1.</param>
/// <param name="BaseValue">Number of cards that the player would get for a victory in the previous round.</param>
/// <param name="ExtraValue">Number of additional cards because the player hasn't won that round.</param>
/// <param name="OnAfterClose">Called when the window has closed.</param>
public sealed record BonusCardsWindowContext(int RoundNum, int BaseValue, int ExtraValue, Action OnAfterClose);
