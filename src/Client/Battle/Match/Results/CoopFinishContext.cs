using Kesh.Client.Battle.Match.Players;
using Kesh.Client.User.Rewards;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>How a co-op fight went, round by round, without what the game server says of it.</summary>
/// <param name="IsBattleWinner">The player's pair has won.</param>
/// <param name="RoundHistory">Who won each round, in their order.</param>
/// <param name="Rewards">What it has brought.</param>
/// <param name="OnAfterClose">Called when the screen has closed.</param>
public sealed record CoopFinishContext(
    bool IsBattleWinner, IReadOnlyList<WinnerType> RoundHistory, IReadOnlyList<MoneyInfo> Rewards, Action OnAfterClose);
